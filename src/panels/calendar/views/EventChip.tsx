import { IconForTextSymbol } from '../../../kit/icons/index.ts'
import { joinClassNames } from '../../../kit/ui/joinClassNames.ts'
import type { CalendarEvent } from '../events.ts'
import { getCalendarColorStyle, getEventLabel, startTime } from '../labels.ts'

interface EventChipProps {
  event: CalendarEvent
  day: string
  zone: string
  onSelect: (event: CalendarEvent) => void
}

/** A small button in the calendar that shows an event, and opens its details. */
export function EventChip({ event, day, zone, onSelect }: EventChipProps) {
  const label = getEventLabel(event, zone, day)
  return (
    <button
      type="button"
      className={joinClassNames('qv-cal-chip', event.isAllDay && 'qv-cal-chip-allday')}
      style={getCalendarColorStyle(event)}
      title={label}
      aria-label={label}
      onClick={() => onSelect(event)}
    >
      <i className="qv-cal-dot" />
      {!event.isAllDay && (
        <time>
          {event.firstDay < day ? <IconForTextSymbol sign="↳" /> : startTime(event, zone, day)}
        </time>
      )}
      <span>{event.summary}</span>
    </button>
  )
}
