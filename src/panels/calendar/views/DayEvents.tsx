import { MoreEntriesOfDayButton } from '../../../kit/ui/index.ts'
import type { CalendarEvent } from '../events.ts'
import { formatWeekdayAndDate } from '../labels.ts'
import type { CalendarState } from '../useCalendarState.ts'
import { EventChip } from './EventChip.tsx'

interface DayEventsProps {
  calendar: CalendarState
  day: string
  /**
   * The events to display: all events of the day in the month view, and only the all-day events in
   * the week view. The button below them always opens all events of the day.
   */
  events: readonly CalendarEvent[]
  moreLabel: string
}

const MAX_VISIBLE = 3

/** Shows up to three events of a day in the calendar, and a button that opens all of them. */
export function DayEvents({ calendar, day, events, moreLabel }: DayEventsProps) {
  const renderEventChip = (event: CalendarEvent, close?: () => void) => (
    <EventChip
      key={event.key}
      event={event}
      day={day}
      zone={calendar.zone}
      onSelect={() => {
        close?.()
        calendar.openEventDetails(event)
      }}
    />
  )
  return (
    <>
      {events.slice(0, MAX_VISIBLE).map((event) => renderEventChip(event))}
      <MoreEntriesOfDayButton
        day={formatWeekdayAndDate(day)}
        // If this is zero or less, the button is hidden.
        count={events.length - MAX_VISIBLE}
        label={moreLabel}
      >
        {(close) =>
          (calendar.eventSearch.eventsByDay.get(day) ?? []).map((event) =>
            renderEventChip(event, close),
          )
        }
      </MoreEntriesOfDayButton>
    </>
  )
}
