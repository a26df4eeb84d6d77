import { useClock } from '../../../kit/data/index.ts'
import { formatTimeZoneName } from '../../../lib/time.ts'
import { zonedDateParts } from '../../../lib/timeZones.ts'
import type { CalendarEvent } from '../events.ts'
import {
  getCalendarColorStyle,
  getEventLabel,
  formatHour,
  formatWeekdayAndDate,
  startTime,
} from '../labels.ts'
import { layoutTimedEvents, type PlacedEvent } from '../layoutTimedEvents.ts'
import type { CalendarState } from '../useCalendarState.ts'
import type { ViewProps } from './CalendarOverview.tsx'
import { DayEvents } from './DayEvents.tsx'
import { DayHeading } from './DayHeading.tsx'

/** Height of a minute in the week view, in pixels. An hour is 48 px high. */
const PX_PER_MINUTE = 0.8
/** Height of a line of text in an event, in pixels. */
const LINE_HEIGHT = 16
const HOURS = Array.from({ length: 24 }, (_, hour) => hour)

/**
 * Calendar of one week, which scrolls in both directions. Its header, all-day events and hours stay
 * visible.
 */
export function WeekView({ calendar }: ViewProps) {
  const { zone } = calendar
  const { days } = calendar.period
  const { eventsByDay } = calendar.eventSearch
  return (
    // Each week is remounted, so that it starts scrolled to the morning.
    <div key={days[0]} ref={initializeWeekElement} className="qv-cal-week">
      <div className="qv-cal-week-top">
        <div className="qv-cal-columns">
          <span className="qv-cal-hours" />
          {days.map((day) => (
            <DayHeading key={day} calendar={calendar} day={day} showsWeekday />
          ))}
        </div>
        <div className="qv-cal-columns">
          <span className="qv-cal-hours" title={formatTimeZoneName(zone)}>
            All day
          </span>
          {days.map((day) => (
            <div key={day} className="qv-cal-all-day">
              <DayEvents
                calendar={calendar}
                day={day}
                events={(eventsByDay.get(day) ?? []).filter(({ isAllDay }) => isAllDay)}
                moreLabel={`Show all events on ${formatWeekdayAndDate(day)}`}
              />
            </div>
          ))}
        </div>
      </div>
      <div className="qv-cal-columns">
        <div className="qv-cal-hours" aria-hidden="true">
          {HOURS.map((hour) => (
            <span key={hour}>{hour > 0 && formatHour(hour)}</span>
          ))}
        </div>
        {days.map((day) => (
          <DayColumn key={day} calendar={calendar} day={day} events={eventsByDay.get(day) ?? []} />
        ))}
      </div>
    </div>
  )
}

/**
 * Scrolls the week view to 7 AM. If the week is wider than the screen, also scrolls to today. Also
 * keeps the CSS variable for the height of the header up to date.
 */
function initializeWeekElement(weekElement: HTMLElement | null) {
  const header = weekElement?.querySelector<HTMLElement>('.qv-cal-week-top')
  const hours = weekElement?.querySelector<HTMLElement>('.qv-cal-hours')
  if (!weekElement || !header || !hours) return undefined
  let hasScrolled = false
  const observer = new ResizeObserver(() => {
    // Tells the CSS how high the header is, so that titles of long events stay below it. The height
    // depends on the all-day events.
    weekElement.style.setProperty('--qv-week-top', `${header.offsetHeight}px`)
    // The calendar can't scroll while it is hidden behind the event editor.
    if (hasScrolled || header.offsetHeight === 0) return
    hasScrolled = true
    weekElement.scrollTop = 7 * 60 * PX_PER_MINUTE - 12
    const today = weekElement.querySelector<HTMLElement>('.qv-cal-today')
    if (today) weekElement.scrollLeft = today.offsetLeft - hours.offsetWidth
  })
  observer.observe(header)
  return () => observer.disconnect()
}

interface DayColumnProps {
  calendar: CalendarState
  day: string
  events: readonly CalendarEvent[]
}

function DayColumn({ calendar, day, events }: DayColumnProps) {
  const { zone, canAdd } = calendar
  return (
    <div className="qv-cal-column">
      {HOURS.map((hour) => (
        <button
          key={hour}
          type="button"
          tabIndex={-1}
          className="qv-cal-slot"
          data-qv-shape-preserve=""
          aria-label={`Add event on ${formatWeekdayAndDate(day)} at ${formatHour(hour)}`}
          title={`Add event at ${formatHour(hour)}`}
          disabled={!canAdd}
          onClick={() => calendar.openNewEventDraft(day, hour)}
        />
      ))}
      {layoutTimedEvents(events, day, zone).map((placedEvent) => (
        <TimedEventButton
          key={placedEvent.event.key}
          day={day}
          placedEvent={placedEvent}
          zone={zone}
          onSelect={() => calendar.openEventDetails(placedEvent.event)}
        />
      ))}
      <CurrentTimeLine day={day} zone={zone} />
    </div>
  )
}

interface TimedEventProps {
  placedEvent: PlacedEvent
  day: string
  zone: string
  onSelect: () => void
}

function TimedEventButton({ placedEvent, day, zone, onSelect }: TimedEventProps) {
  const { event, start: startMinute, end: endMinute, column, columns } = placedEvent
  const label = getEventLabel(event, zone, day)
  const height = Math.max(20, (endMinute - startMinute) * PX_PER_MINUTE - 2)
  return (
    <button
      type="button"
      className="qv-cal-timed"
      title={label}
      aria-label={label}
      style={{
        ...getCalendarColorStyle(event),
        top: startMinute * PX_PER_MINUTE,
        height,
        left: `calc(${(column / columns) * 100}% + 2px)`,
        width: `calc(${100 / columns}% - 4px)`,
      }}
      onClick={onSelect}
    >
      <span>
        <span style={{ WebkitLineClamp: Math.floor((height - 2) / LINE_HEIGHT) }}>
          {event.summary}
        </span>
        <time>{startTime(event, zone, day)}</time>
      </span>
    </button>
  )
}

function CurrentTimeLine({ day, zone }: { day: string; zone: string }) {
  const minute = useClock(60_000, (now) => {
    const time = zonedDateParts(new Date(now), zone)
    const isToday = `${time.year}-${time.month}-${time.day}` === day
    return isToday ? Number(time.hour) * 60 + Number(time.minute) : null
  })
  if (minute === null) return null
  return <i className="qv-cal-now" style={{ top: minute * PX_PER_MINUTE }} />
}
