import { useLoad } from '../../../kit/data/index.ts'
import { ListStates, OutsideLink, Table, type Column } from '../../../kit/ui/index.ts'
import { formatPostDate, loadPublishedPosts, postTitle, type BlogPost } from '../records.ts'

const COLUMNS: readonly Column<BlogPost>[] = [
  { name: 'Title', cell: postTitle },
  { name: 'Site', cell: ({ site_name }) => site_name },
  { name: 'Published', cell: ({ published_at }) => formatPostDate(published_at) },
  {
    name: 'Link',
    cell: ({ wp_post_url: address }) =>
      address ? <OutsideLink href={address}>View</OutsideLink> : '-',
  },
]

/** What is online, on all sites. */
export function BlogPublishingHistory({ when }: { when: boolean }) {
  const load = useLoad(['blog history'], (signal) => loadPublishedPosts(undefined, signal), {
    when,
    news: ['websites'],
  })
  const posts = load.data?.posts ?? []
  return (
    <ListStates
      load={load}
      count={posts.length}
      empty={{ icon: 'file', title: 'No published posts yet.' }}
    >
      <Table label="Published posts" entries={posts} columns={COLUMNS} nameOf={postTitle} />
    </ListStates>
  )
}
