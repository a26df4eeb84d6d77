import { createHttpClient } from '../../../lib/http.ts'
import { optional } from '../../../lib/read.ts'
import { readCalendarSource, readCalendarView, type CalendarSource } from '../records.ts'

const request = createHttpClient({
  errorMessageSources: ['error'],
  fallbackMessage: 'Calendar could not refresh.',
  unreachable: 'Calendar could not refresh.',
  isSuccess: ({ error }) => !error,
})

/**
 * Timeout for loading events. It's long, because the service may have to request them from the
 * calendar's provider first.
 */
const READ_TIMEOUT_MS = 60_000

interface LoadOptions {
  /** Number of weeks whose events are loaded. */
  weeks: number
  /**
   * 1 gets new events from the calendar's provider, and 0 those that the service has stored. By
   * default, the service decides.
   */
  fresh?: 0 | 1
}

/** Loads the events of a calendar. */
export async function loadCalendar(source: CalendarSource, { weeks, fresh }: LoadOptions) {
  const response = await request('/api/dashboard/calendar', {
    query: { source: source.key, weeks, fresh },
    // Disable caching. Otherwise, browsers delay a request while an identical one is pending, for
    // example from an earlier selection of the same calendar.
    cache: 'no-store',
    timeoutMs: READ_TIMEOUT_MS,
  })
  const { events, snapshot } = readCalendarView(response)
  return {
    selectedSource: optional(readCalendarSource)(response['source']) ?? source,
    events,
    snapshot,
    error: null,
  }
}
