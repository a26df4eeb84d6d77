import { useMemo } from 'react'
import { useLoad, useReloadWithRefreshGroup } from '../../../../kit/data/index.ts'
import {
  ErrorNotices,
  HelpTrigger,
  MonthCalendar,
  PeriodSelector,
  Spinner,
  Toolbar,
  type DayEntry,
} from '../../../../kit/ui/index.ts'
import type { Period } from '../../../../lib/period.ts'
import type { SiteConnection } from '../createSiteConnection.ts'
import {
  formatPublishingStatus,
  getPublishingStatusTone,
  readMonth,
  type PublishingEntry,
} from './calendar.ts'

interface PublishingCalendarProps {
  siteId: number
  connection: SiteConnection
  /** Whether the calendar displays events or blog articles. */
  kind: 'event' | 'blog'
  month: Period
  onMonthChange: (month: Period) => void
  onOpen: (entry: PublishingEntry) => void
}

const EMPTY_TEXT = 'Nothing scheduled this month.'

/** Calendar of a site's articles or events. */
export function PublishingCalendar(props: PublishingCalendarProps) {
  const { siteId, connection, kind, month, onMonthChange, onOpen } = props
  const load = useLoad(
    ['hosted-calendar', siteId, month.start],
    (signal) => connection.read('calendar', readMonth, { month: month.start.slice(0, 7) }, signal),
    { keepPreviousData: true, reloadOn: ['websites'] },
  )
  // Also reload the calendar after writes and when the user refreshes the panel.
  useReloadWithRefreshGroup(connection.refreshes, load)
  // Don't show the entries of another month while this one is loading.
  const data = load.isPreviousData ? undefined : load.data
  const entries = useMemo(
    () =>
      data?.items
        .filter((entry) => entry.kind === kind)
        .toSorted((one, other) => one.calendar_date.localeCompare(other.calendar_date))
        .map((entry) => createCalendarEntry(entry, onOpen)),
    [data, kind, onOpen],
  )
  return (
    <section className="qv-site-calendar" aria-label="Publishing calendar">
      <Toolbar>
        <PeriodSelector
          allowsFuture
          value={month}
          onChange={onMonthChange}
          monthField={{ label: 'Calendar month', assistantFieldName: 'calendar.month' }}
        />
        {load.refreshing && <Spinner />}
        <HelpTrigger title="How this works">
          <p>
            {data?.timezone && `Dates in ${data.timezone}. `}
            Select an item to preview its content or manage its date. Articles use publication
            dates; events use event dates. Automated entries show their publishing time.
          </p>
          {data && data.programs.length > 0 && (
            <p>
              {`Automation occurrences are planned ${data.planning_horizon_days} days ahead on a rolling basis. The saved automation retains its full end date.`}
            </p>
          )}
        </HelpTrigger>
      </Toolbar>
      <ErrorNotices loadState={load} />
      {(data || !load.error) && (
        <MonthCalendar
          label="Month days"
          month={month.start}
          entries={entries}
          empty={EMPTY_TEXT}
        />
      )}
    </section>
  )
}

function createCalendarEntry(
  entry: PublishingEntry,
  onOpen: (entry: PublishingEntry) => void,
): DayEntry {
  const { id, resource, kind, title, calendar_date, program_name } = entry
  return {
    key: `${resource} ${id}`,
    day: calendar_date.slice(0, 10),
    title,
    note: [
      calendar_date.slice(11, 16),
      kind === 'event' ? 'Event' : 'Article',
      program_name && `Automation: ${program_name}`,
    ]
      .filter(Boolean)
      .join(' · '),
    status: formatPublishingStatus(entry),
    tone: getPublishingStatusTone(entry),
    onOpen: () => onOpen(entry),
  }
}
