import { useMemo } from 'react'
import { useLoad } from '../../kit/data/index.ts'
import {
  type DayEntry,
  Failures,
  MonthCalendar,
  PeriodBar,
  Spinner,
  Toolbar,
} from '../../kit/ui/index.ts'
import type { Period } from '../../lib/period.ts'
import { loadMonthPosts, postStatus, postTitle, POST_STATUSES, type BlogPost } from './records.ts'

interface PostsCalendarProps {
  /** Only shows the posts of this site. Without it, shows those of all sites. */
  siteId?: number | string | undefined
  /** The panel stores it: `useSelectedPeriod((now) => periodOf('month', now))`. */
  month: Period
  onMonthChange: (month: Period) => void
  onOpen: (post: BlogPost) => void
}

/** Calendar of scheduled and published posts. */
export function PostsCalendar({ siteId, month, onMonthChange, onOpen }: PostsCalendarProps) {
  const load = useLoad(
    ['blog-month', siteId, month.start],
    (signal) => loadMonthPosts(month.start.slice(0, 7), siteId, signal),
    { keepOld: true, reloadOn: ['websites'] },
  )
  // While another month is loading, `data` still contains the posts of the previous one.
  const posts = load.outdated ? undefined : load.data?.posts
  const ofAllSites = siteId === undefined
  const entries = useMemo(
    () => posts?.map((post) => entryOf(post, ofAllSites, onOpen)),
    [posts, ofAllSites, onOpen],
  )
  return (
    <>
      <Toolbar>
        <PeriodBar ahead value={month} onChange={onMonthChange} />
        {load.refreshing && <Spinner />}
      </Toolbar>
      <Failures load={load} />
      {(posts || !load.error) && (
        <MonthCalendar
          label="Scheduled posts"
          month={month.start}
          entries={entries}
          states={SHOWN_STATUSES}
          empty="No scheduled posts to display for this month."
        />
      )}
    </>
  )
}

/** Omits statuses that are rare. */
const SHOWN_STATUSES = POST_STATUSES.filter(
  ({ value }) => value !== 'generating' && value !== 'cancelled',
)

function entryOf(
  post: BlogPost,
  ofAllSites: boolean,
  onOpen: PostsCalendarProps['onOpen'],
): DayEntry {
  const { label, tone } = postStatus(post)
  return {
    key: post.id,
    day: post.scheduled_date.slice(0, 10),
    title: postTitle(post),
    note: ofAllSites ? post.site_name : undefined,
    state: label,
    tone,
    onOpen: () => onOpen(post),
  }
}
