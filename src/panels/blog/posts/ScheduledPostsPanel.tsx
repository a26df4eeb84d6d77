import type { OwnHost, PanelProps, WordPressSite } from '../../../kit/panels/index.ts'
import { PanelFrame } from '../../../kit/ui/index.ts'
import SitePosts from './SitePosts.tsx'

interface ScheduledPostsPanelProps extends PanelProps {
  host: OwnHost<'blog_posts'>
  site: WordPressSite | null
}

export default function ScheduledPostsPanel({ host, site, ...frame }: ScheduledPostsPanelProps) {
  const openNewPostForm = () =>
    host.openRelated('blog_add_post', {
      siteId: site?.id ?? null,
      siteName: site?.site_name ?? null,
      backTo: 'sitePosts',
    })
  return (
    <PanelFrame
      {...frame}
      toolGroup="publishing"
      icon="file"
      title="Scheduled Posts"
      note={site?.site_name}
      noteLabel="Panel details"
      closeLabel="Close"
      addButton={{ label: 'Add Post', onClick: openNewPostForm }}
    >
      {site && (
        <SitePosts
          key={site.id}
          siteId={site.id}
          onAddPost={openNewPostForm}
          onPreview={(postId) => host.openRelated('blog_preview', { postId, backTo: 'sitePosts' })}
        />
      )}
    </PanelFrame>
  )
}
