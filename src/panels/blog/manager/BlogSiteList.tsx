import type { ReactNode } from 'react'
import type { Loaded } from '../../../kit/data/index.ts'
import type { OwnHost, WordPressSite } from '../../../kit/panels/index.ts'
import {
  Badge,
  Button,
  Card,
  Cards,
  EmptyState,
  IconButton,
  ListOrStatus,
  NewTabLink,
} from '../../../kit/ui/index.ts'
import { formatCount } from '../../../lib/text.ts'
import { parseWebsiteUrl } from '../../../lib/urls.ts'
import '../blog.css'

interface BlogSiteListProps {
  load: Pick<Loaded<unknown>, 'data' | 'error' | 'reload' | 'refreshing'>
  sites: readonly WordPressSite[]
  /** Button for connecting the first site. */
  connectButton: ReactNode
  host: OwnHost<'blogs'>
}

export const BlogSiteList = ({ load, sites, connectButton, host }: BlogSiteListProps) => (
  <ListOrStatus
    loadState={load}
    count={sites.length}
    shape="cards"
    empty={
      <EmptyState
        icon="globe"
        title="No WordPress sites connected"
        text="Connect a site to start scheduling blog posts."
        action={connectButton}
      />
    }
  >
    <Cards size="wide" aria-label="WordPress sites">
      {sites.map((site) => (
        <BlogSiteCard key={site.id} site={site} host={host} />
      ))}
    </Cards>
  </ListOrStatus>
)

function BlogSiteCard({ site, host }: { site: WordPressSite; host: OwnHost<'blogs'> }) {
  const { id, site_name: name, site_url: address, review_count: reviewCount } = site
  const openPostsOfSite = () => host.openRelated('blog_posts', { site, backTo: 'blog' })
  return (
    <Card
      title={name || address}
      note={<NewTabLink href={parseWebsiteUrl(address)}>{address}</NewTabLink>}
      onOpen={openPostsOfSite}
      endContent={
        <IconButton
          icon="settings"
          label="Site settings"
          disabled={!site.can_manage_connection}
          title={
            site.can_manage_connection
              ? undefined
              : 'Connection settings are managed by an administrator'
          }
          onClick={() => host.openRelated('blog_edit_site', { siteId: id, backTo: 'blog' })}
        />
      }
      actions={
        <>
          <Button size="small" onClick={openPostsOfSite}>
            Manage Posts
          </Button>
          <IconButton
            icon="add"
            label="Schedule a new post"
            onClick={() =>
              host.openRelated('blog_add_post', { siteId: id, siteName: name, backTo: 'manager' })
            }
          />
        </>
      }
    >
      <p className="qv-blog-counts">
        <span>{formatCount(site.scheduled_count)} scheduled</span>
        {reviewCount > 0 && <b>{formatCount(reviewCount)} need review</b>}
        <span>{formatCount(site.published_count)} published</span>
      </p>
      <p className="qv-blog-tags">
        {[site.content_format, site.default_status].filter(Boolean).map((tag) => (
          <Badge key={tag}>{tag.charAt(0).toUpperCase() + tag.slice(1)}</Badge>
        ))}
      </p>
    </Card>
  )
}
