import { useMemo } from 'react'
import { useLoad } from '../../kit/data/index.ts'
import {
  type DayEntry,
  ErrorNotices,
  MonthCalendar,
  PeriodSelector,
  Spinner,
  Toolbar,
} from '../../kit/ui/index.ts'
import type { Period } from '../../lib/period.ts'
import {
  loadBlogPostsOfMonth,
  getBlogPostStatus,
  getPostTitle,
  POST_STATUSES,
  type BlogPost,
} from './blog.ts'

interface PostsCalendarProps {
  /** Id of the site whose posts are shown. If omitted, the posts of all sites are shown. */
  siteId?: number | string | undefined
  /**
   * The month that the calendar displays. Keep it in state with
   * `useSelectedPeriod((now) => getWeekOrMonthPeriod('month', now))`.
   */
  month: Period
  onMonthChange: (month: Period) => void
  onOpen: (post: BlogPost) => void
}

/** Calendar of the scheduled and published blog posts of one month. */
export function BlogPostsCalendar({ siteId, month, onMonthChange, onOpen }: PostsCalendarProps) {
  const load = useLoad(
    ['blog-month', siteId, month.start],
    (signal) => loadBlogPostsOfMonth(month.start.slice(0, 7), siteId, signal),
    { keepPreviousData: true, reloadOn: ['websites'] },
  )
  // While another month is loading, `data` still contains the posts of the previous one.
  const posts = load.isPreviousData ? undefined : load.data?.posts
  const includesAllSites = siteId === undefined
  const entries = useMemo(
    () => posts?.map((post) => createPostCalendarEntry(post, includesAllSites, onOpen)),
    [posts, includesAllSites, onOpen],
  )
  return (
    <>
      <Toolbar>
        <PeriodSelector allowsFuture value={month} onChange={onMonthChange} />
        {load.refreshing && <Spinner />}
      </Toolbar>
      <ErrorNotices loadState={load} />
      {(posts || !load.error) && (
        <MonthCalendar
          label="Scheduled posts"
          month={month.start}
          entries={entries}
          statuses={SHOWN_STATUSES}
          empty="No scheduled posts to display for this month."
        />
      )}
    </>
  )
}

/** Post statuses whose colors the calendar's legend explains. Rare ones are omitted. */
const SHOWN_STATUSES = POST_STATUSES.filter(
  ({ value }) => value !== 'generating' && value !== 'cancelled',
)

function createPostCalendarEntry(
  post: BlogPost,
  includesAllSites: boolean,
  onOpen: PostsCalendarProps['onOpen'],
): DayEntry {
  const { label, tone } = getBlogPostStatus(post)
  return {
    key: post.id,
    day: post.scheduled_date.slice(0, 10),
    title: getPostTitle(post),
    note: includesAllSites ? post.site_name : undefined,
    status: label,
    tone,
    onOpen: () => onOpen(post),
  }
}
