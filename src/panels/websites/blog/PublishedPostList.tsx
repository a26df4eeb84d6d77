/*
 * Loads the posts published for one site and lists them with title, date and link. The wrapper
 * receives the load state and the number of posts to choose between a status and the table, and
 * the columns turn each post into its cells.
 */
import { useLoad } from '../../../kit/data/index.ts'
import { ListOrStatus, NewTabLink, Table, type Column } from '../../../kit/ui/index.ts'
import { formatLocalIsoDate, parseTimeFromService } from '../../../lib/time.ts'
import { loadPublishedPosts, getPostTitle, type BlogPost } from '../../blog/index.ts'
import { formatUsDate } from '../times/times.ts'

const COLUMNS: readonly Column<BlogPost>[] = [
  { name: 'Title', cell: getPostTitle },
  { name: 'Published', cell: ({ published_at }) => formatHistoryDate(published_at) },
  {
    name: 'Link',
    cell: ({ wp_post_url: address }) =>
      address ? <NewTabLink href={address}>View</NewTabLink> : '-',
  },
]

/** Articles that the service has published on a site. */
export function PublishedPostList({ siteId }: { siteId: number | string }) {
  const load = useLoad(['site-history', siteId], (signal) => loadPublishedPosts(siteId, signal), {
    reloadOn: ['websites'],
  })
  // Before the first answer this is an empty array, so the count and the table need no null
  // checks.
  const posts = load.data?.posts ?? []
  return (
    <ListOrStatus
      loadState={load}
      count={posts.length}
      empty={{ icon: 'file', title: 'No published posts yet for this site.' }}
    >
      <Table label="Published posts" entries={posts} columns={COLUMNS} getName={getPostTitle} />
    </ListOrStatus>
  )
}

/** Formats a date. Any other text is returned unchanged. */
function formatHistoryDate(text: string): string {
  // A time without a zone counts as local time. The result is the local calendar day, so a time
  // given in UTC shortly after midnight can show the day before for a user in America.
  const date = parseTimeFromService(text, { ifNoZone: 'local' })
  // Empty text can't be parsed and becomes a dash, so the cell isn't blank.
  return date ? formatUsDate(formatLocalIsoDate(date)) : text || '-'
}
