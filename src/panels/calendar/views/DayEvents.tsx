import { DayMore } from '../../../kit/ui/index.ts'
import type { CalendarEvent } from '../events.ts'
import { longDay } from '../labels.ts'
import type { CalendarState } from '../useCalendar.ts'
import { EventChip } from './EventChip.tsx'

interface DayEventsProps {
  calendar: CalendarState
  day: string
  /** The events to show. The button after them opens all events of the day. */
  events: readonly CalendarEvent[]
  moreLabel: string
}

const ROOM = 3

/** Shows as many events as fit, and a button for the others. */
export function DayEvents({ calendar, day, events, moreLabel }: DayEventsProps) {
  const chip = (event: CalendarEvent, close?: () => void) => (
    <EventChip
      key={event.key}
      event={event}
      day={day}
      zone={calendar.zone}
      onSelect={() => {
        close?.()
        calendar.select(event)
      }}
    />
  )
  return (
    <>
      {events.slice(0, ROOM).map((event) => chip(event))}
      <DayMore day={longDay(day)} count={events.length - ROOM} label={moreLabel}>
        {(close) => (calendar.byDay.get(day) ?? []).map((event) => chip(event, close))}
      </DayMore>
    </>
  )
}
