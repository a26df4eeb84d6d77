import { SymbolIcon } from '../../../kit/icons/index.ts'
import { classes } from '../../../kit/ui/classes.ts'
import type { CalendarEvent } from '../events.ts'
import { getColorStyle, getEventLabel, startTime } from '../labels.ts'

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
      className={classes('qv-cal-chip', event.isAllDay && 'qv-cal-chip-allday')}
      style={getColorStyle(event)}
      title={label}
      aria-label={label}
      onClick={() => onSelect(event)}
    >
      <i className="qv-cal-dot" />
      {!event.isAllDay && (
        <time>{event.firstDay < day ? <SymbolIcon sign="↳" /> : startTime(event, zone, day)}</time>
      )}
      <span>{event.summary}</span>
    </button>
  )
}
