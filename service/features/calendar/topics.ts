/*
 * Lets the assistant answer questions about the calendar by turning events into entries with a
 * title, dates and facts. The pattern recognizes sentences about the topic, and the entries are
 * read from the shared calendar workspace on each call. They cover 30 days back and 60 days ahead.
 */
import { formatLocalIsoDate } from '../../../src/lib/time.ts'
import type { Topic } from '../../assistant/topics.ts'
import { dateTimeFromNow } from '../../company/dates.ts'
import calendarWorkspace from './calendarWorkspace.ts'

const formatTime = (time: string) =>
  new Date(time).toLocaleTimeString('en-US', { hour: 'numeric', minute: '2-digit' })

export const topics: readonly Topic[] = [
  {
    called: 'appointments',
    pattern:
      /\b(?:calendars?|appointments?|agenda|planned|schedule for|my week|site visits?|(?:week|day|tomorrow) looks? like)\b/i,
    panel: 'calendar',
    example: 'What’s on my calendar today?',
    entries(world) {
      const now = Date.now()
      const events = world.use(calendarWorkspace).getVisibleEvents({
        from: Date.parse(dateTimeFromNow(-30, '00:00')),
        to: Date.parse(dateTimeFromNow(60, '00:00')),
      })
      // Events that are over go to the end, because false counts as 0 and true as 1. Both groups
      // are ordered by start. The last day is taken one millisecond before the end, so an all-day
      // event that ends at midnight on the 9th lasts until the 8th.
      return events
        .toSorted((a, b) => Number(a.to < now) - Number(b.to < now) || a.from - b.from)
        .map((event) => ({
          id: event.key,
          title: event.summary,
          on: event.start,
          until: formatLocalIsoDate(new Date(event.to - 1)),
          about: [String(event.id)],
          facts: {
            When: event.isAllDay
              ? 'all day'
              : `${formatTime(event.start)} to ${formatTime(event.end)}`,
            Where: event.location,
            Calendar: event.calendar_name,
          },
          text: event.description,
        }))
    },
  },
]
