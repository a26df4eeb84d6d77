import type { IntegrationObservation } from '../../kit/context/index.ts'
import type { Calendar } from './calendar.ts'
import type { CalendarEvent } from './events.ts'

interface DisplayedCalendar {
  data: Calendar
  label: string
  events: readonly CalendarEvent[]
  /** Whether the panel displays a single event with all its details. */
  isDetail: boolean
}

/** Describes the displayed calendar events for the assistant. */
export const describeCalendarForAssistant = ({
  data,
  label,
  events,
  isDetail,
}: DisplayedCalendar): IntegrationObservation => ({
  kind: 'calendar',
  label,
  total: events.length,
  coverage:
    'Displayed filtered calendar view. Source completeness and freshness apply separately; hidden calendars and unloaded dates are not included.',
  sources: data.coverage.map(
    ({ source_key, name, complete, stale, synced_at, refresh_pending, message }) => ({
      source_key,
      name,
      complete,
      stale,
      synced_at,
      refresh_pending,
      message,
    }),
  ),
  records: events.map((event) => ({
    id: event.id,
    key: event.key,
    title: event.summary,
    start: event.start,
    end: event.end,
    timezone: event.timezone,
    all_day: event.isAllDay,
    source_key: event.source_key,
    calendar: event.calendar_name,
    provider: event.provider,
    scope: event.scope,
    project_id: event.project_id,
    location: event.location,
    ...(isDetail && { description: event.description }),
    busy: event.busy,
  })),
})
