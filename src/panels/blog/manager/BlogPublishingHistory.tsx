import { useLoad } from '../../../kit/data/index.ts'
import { UiIcon } from '../../../kit/icons/index.ts'
import { ListOrStatus, NewTabLink, Table, type Column } from '../../../kit/ui/index.ts'
import { formatPostDate, loadPublishedPosts, getPostTitle, type BlogPost } from '../blog.ts'
import '../blog.css'

const COLUMNS: readonly Column<BlogPost>[] = [
  { name: 'Title', cell: getPostTitle },
  { name: 'Site', cell: ({ site_name }) => site_name },
  {
    name: 'Published',
    cell: ({ published_at }) => (
      <span className="qv-blog-link">{formatPostDate(published_at)}</span>
    ),
  },
  {
    name: 'Link',
    cell: ({ wp_post_url: address }) =>
      address ? (
        <NewTabLink className="qv-blog-link" href={address}>
          View <UiIcon name="external" />
        </NewTabLink>
      ) : (
        '-'
      ),
  },
]

/** Lists the published blog posts of all sites. */
export function BlogPublishingHistory() {
  const load = useLoad(['blog history'], (signal) => loadPublishedPosts(undefined, signal), {
    reloadOn: ['websites'],
  })
  const posts = load.data?.posts ?? []
  return (
    <ListOrStatus
      loadState={load}
      count={posts.length}
      empty={{ icon: 'file', title: 'No published posts yet.' }}
    >
      <Table
        className="qv-blog-history"
        label="Published posts"
        entries={posts}
        columns={COLUMNS}
        getName={getPostTitle}
      />
    </ListOrStatus>
  )
}
