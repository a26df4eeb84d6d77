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
  ListStates,
  OutsideLink,
} from '../../../kit/ui/index.ts'
import { formatCount } from '../../../lib/text.ts'
import { webAddress } from '../../../lib/urls.ts'
import '../blog.css'

interface BlogSiteListProps {
  load: Pick<Loaded<unknown>, 'data' | 'error' | 'reload' | 'refreshing'>
  sites: readonly WordPressSite[]
  /** Button for connecting the first site. */
  connect: ReactNode
  host: OwnHost<'blogs'>
}

export const BlogSiteList = ({ load, sites, connect, host }: BlogSiteListProps) => (
  <ListStates
    load={load}
    count={sites.length}
    shape="cards"
    empty={
      <EmptyState
        icon="globe"
        title="No WordPress sites connected"
        text="Connect a site to start scheduling blog posts."
        action={connect}
      />
    }
  >
    <Cards size="wide" aria-label="WordPress sites">
      {sites.map((site) => (
        <BlogSiteCard key={site.id} site={site} host={host} />
      ))}
    </Cards>
  </ListStates>
)

function BlogSiteCard({ site, host }: { site: WordPressSite; host: OwnHost<'blogs'> }) {
  const { id, site_name: name, site_url: address, review_count: toReview } = site
  const manage = () => host.step('blog_posts', { site, backTo: 'blog' })
  return (
    <Card
      title={name || address}
      note={<OutsideLink href={webAddress(address)}>{address}</OutsideLink>}
      onOpen={manage}
      end={
        <IconButton
          icon="settings"
          label="Site settings"
          disabled={!site.can_manage_connection}
          title={
            site.can_manage_connection
              ? undefined
              : 'Connection settings are managed by an administrator'
          }
          onClick={() => host.step('blog_edit_site', { siteId: id, backTo: 'blog' })}
        />
      }
      actions={
        <>
          <Button size="small" onClick={manage}>
            Manage Posts
          </Button>
          <IconButton
            icon="add"
            label="Schedule a new post"
            onClick={() =>
              host.step('blog_add_post', { siteId: id, siteName: name, backTo: 'manager' })
            }
          />
        </>
      }
    >
      <p className="qv-blog-counts">
        <span>{formatCount(site.scheduled_count)} scheduled</span>
        {toReview > 0 && <b>{formatCount(toReview)} need review</b>}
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
