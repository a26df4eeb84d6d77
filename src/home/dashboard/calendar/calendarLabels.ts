import { formatDateTime } from '../../../lib/time.ts'
import type {
  CalendarSnapshot,
  CalendarSource,
  CalendarView,
  Preferences,
  Sections,
} from '../records.ts'
import { joinWithMiddleDots, formatTimeOfDay } from '../labels.ts'

/**
 * Matches email addresses in calendar names. They are removed, because the name would be too long
 * for one line.
 */
const EMAIL_ADDRESS = /[^\s·|:]*@[^\s·|:]*/g
const EDGE_SEPARATORS = /^[\s·|:–—-]+|[\s·|:–—-]+$/g

/** Returns a short name for a calendar. */
export function getCalendarName(source: CalendarSource | null): string {
  if (!source) return ''
  const names = [source.calendar_name, source.account_label].map((name) =>
    name.replaceAll(EMAIL_ADDRESS, '').replaceAll(EDGE_SEPARATORS, ''),
  )
  return names.find(Boolean) || source.provider_label || 'Calendar'
}

export const formatCalendarSourceLabel = ({
  account_label,
  calendar_name,
}: CalendarSource): string => joinWithMiddleDots(account_label, calendar_name)

export const describeMissingCalendar = (sources: readonly CalendarSource[]): string =>
  sources.length > 0 ? 'No calendar chosen' : 'No calendar connected'

interface CalendarRowData {
  source: CalendarSource | null
  sources: readonly CalendarSource[]
  events: CalendarView['events']
  /** Reminders that the calendar's row mentions if there are no events. */
  reminders: Sections['reminders']
  isNarrow: boolean
}

/** Returns the text that the calendar's row shows while it is collapsed. */
export function getCalendarRowText(data: CalendarRowData): string {
  const label = getCalendarRowLabel(data)
  const [event] = data.events
  if (event) return `${label}: ${joinWithMiddleDots(event.title, event.display_time)}`
  const [reminder] = data.reminders
  if (reminder)
    return `Next reminder: ${joinWithMiddleDots(reminder.message, reminder.display_time)}`
  return `${label} · nothing upcoming in this Dashboard window`
}

function getCalendarRowLabel({ source, sources, isNarrow }: CalendarRowData): string {
  if (!source) return describeMissingCalendar(sources)
  return isNarrow ? getCalendarName(source) : formatCalendarSourceLabel(source)
}

/**
 * Returns how far ahead the dashboard shows events and reminders, for example "the next 2 weeks".
 */
export const formatCalendarPeriod = ({ calendar_horizon_weeks: weeks }: Preferences): string =>
  weeks === 1 ? 'the next week' : `the next ${weeks} weeks`

/**
 * Returns a text that says when the events were last synced and when the next sync is scheduled.
 */
export function describeCalendarSync(
  snapshot: CalendarSnapshot | null,
  neverSyncedText: string,
): string {
  const { synced_at, complete, display_limited, next_scheduled_at } = snapshot ?? {}
  return [
    synced_at ? `Synced ${formatDateTime(synced_at)}.` : neverSyncedText,
    (complete === false || display_limited) && 'Showing a limited view.',
    next_scheduled_at
      ? `Next scheduled refresh: ${formatTimeOfDay(next_scheduled_at)}.`
      : 'Background refresh timing unavailable.',
  ]
    .filter(Boolean)
    .join(' ')
}
