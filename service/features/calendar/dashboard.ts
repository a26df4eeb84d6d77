/*
 * Supplies upcoming events to the dashboard in two ways: a registered section built from saved
 * preferences, and a GET route whose query picks the calendar and number of weeks. Both go through
 * the same response builder and share one sync time, held in memory per call of the default
 * function.
 */
import { formatDateAndTime } from '../../company/dates.ts'
import { refuse, type World } from '../../world/world.ts'
import dashboard from '../home/dashboard.ts'
import calendarWorkspace from './calendarWorkspace.ts'
import calendar, { type StoredEvent } from './calendar.ts'

/**
 * The calendar section of the dashboard. It shows one of the company's calendars for as many weeks
 * ahead as the user has chosen.
 */
export default function dashboardCalendar(world: World) {
  const { registerSection, preferences } = world.use(dashboard)
  let synced_at = new Date().toISOString()

  const getCalendarSources = () =>
    world
      .use(calendar)
      .calendars.all()
      .map(({ id, name, calendar_type }) => ({
        key: String(id),
        calendar_name: name,
        account_label: calendar_type === 'company' ? 'Company' : 'Personal',
        provider_label: 'Quorvin',
      }))

  function createUpcomingEventsResponse(calendarKey: string, weeks: number) {
    const source = getCalendarSources().find((it) => it.key === calendarKey) ?? null
    const now = new Date()
    // Weeks are counted as fixed 24-hour days from the current moment, so 2 weeks adds
    // 1,209,600,000 ms and the range ends mid-day, not at midnight.
    const until = new Date(now.getTime() + weeks * 7 * 86_400_000)
    const events = world
      .use(calendarWorkspace)
      .getCalendarEvents(`qv:${calendarKey}`, { from: now.getTime(), to: until.getTime() })
      .toSorted((a, b) => a.from - b.from)
    return {
      source,
      events: events.map(({ key: id, summary, ...event }) => ({
        id,
        title: summary,
        display_time: formatEventStart(event),
      })),
      snapshot: { synced_at, complete: true, display_limited: false, next_scheduled_at: null },
      error: null,
    }
  }

  world.on('GET /api/dashboard/calendar', ({ query }) => {
    if (query.get('fresh') === '1') synced_at = new Date().toISOString()
    // A missing, non-numeric or zero week count falls back to 1. A missing source becomes an empty
    // key.
    const answer = createUpcomingEventsResponse(
      query.get('source') ?? '',
      Number(query.get('weeks')) || 1,
    )
    if (!answer.source) throw refuse(404, 'This calendar no longer exists.')
    return answer
  })
  registerSection('calendar', () => {
    const all = getCalendarSources()
    // An empty saved key selects the first calendar. A saved key that matches no calendar isn't
    // replaced: the selected source is then null, where the route would answer 404.
    const { source, ...shown } = createUpcomingEventsResponse(
      preferences.getCalendarKey() || (all[0]?.key ?? ''),
      preferences.getPreferences().calendar_horizon_weeks,
    )
    return { sources: all, selected_source: source, ...shown }
  })
}

function formatEventStart({ start, isAllDay }: Pick<StoredEvent, 'start' | 'isAllDay'>): string {
  if (!isAllDay) return formatDateAndTime(start)
  // The time part makes this parse as local midnight. A bare date would parse as UTC and show the
  // previous day west of Greenwich.
  const day = new Date(`${start}T00:00:00`)
  return day.toLocaleDateString('en-US', { weekday: 'short', month: 'short', day: 'numeric' })
}
