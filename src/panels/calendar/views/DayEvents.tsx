import { useState } from 'react'
import { IconButton, Popover } from '../../../kit/ui/index.ts'
import type { CalendarEvent } from '../events.ts'
import { longDay } from '../labels.ts'
import type { CalendarState } from '../useCalendar.ts'
import { EventChip } from './EventChip.tsx'

interface DayEventsProps {
  calendar: CalendarState
  day: string
  /** Those that the place is for; the button behind them shows all of the day. */
  events: readonly CalendarEvent[]
  moreLabel: string
}

const ROOM = 3

/** As many chips as there is room for, and a way to the others. */
export function DayEvents({ calendar, day, events, moreLabel }: DayEventsProps) {
  const [button, setButton] = useState<HTMLButtonElement | null>(null)
  const [isOpen, setOpen] = useState(false)
  const chip = (event: CalendarEvent) => (
    <EventChip
      key={event.key}
      event={event}
      day={day}
      zone={calendar.zone}
      onSelect={() => {
        setOpen(false)
        calendar.select(event)
      }}
    />
  )
  return (
    <>
      {events.slice(0, ROOM).map(chip)}
      {events.length > ROOM && (
        <button
          ref={setButton}
          type="button"
          className="qv-cal-more"
          aria-label={moreLabel}
          aria-haspopup="dialog"
          aria-expanded={isOpen}
          onClick={() => setOpen(!isOpen)}
        >
          +{events.length - ROOM} more
        </button>
      )}
      {isOpen && (
        <Popover
          anchor={button}
          role="dialog"
          aria-label={longDay(day)}
          className="qv-cal-popover"
          onClose={() => setOpen(false)}
        >
          <header>
            <h4>{longDay(day)}</h4>
            <IconButton
              icon="close"
              label="Close day events"
              data-qv-panel-control="close"
              onClick={() => setOpen(false)}
            />
          </header>
          {(calendar.byDay.get(day) ?? []).map(chip)}
        </Popover>
      )}
    </>
  )
}
