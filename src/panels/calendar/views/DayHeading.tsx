import { useClock } from '../../../kit/data/index.ts'
import { classes } from '../../../kit/ui/classes.ts'
import { IconButton } from '../../../kit/ui/index.ts'
import { zonedDateKey } from '../../../lib/zones.ts'
import { longDay, weekdayName } from '../labels.ts'
import type { CalendarState } from '../useCalendar.ts'

interface DayHeadingProps {
  calendar: CalendarState
  day: string
  hasName?: boolean
}

/** The number of a day, with a button to add an event. */
export function DayHeading({ calendar, day, hasName = false }: DayHeadingProps) {
  const isToday = useClock(60_000, (now) => zonedDateKey(new Date(now), calendar.zone) === day)
  return (
    <header className={classes('qv-cal-day-heading', isToday && 'qv-cal-today')}>
      <h4 aria-current={isToday ? 'date' : undefined}>
        {hasName && <span>{weekdayName(day)}</span>}
        <b>{Number(day.slice(8))}</b>
      </h4>
      <IconButton
        icon="add"
        label={`Add event on ${longDay(day)}`}
        disabled={!calendar.canAdd}
        onClick={() => calendar.openNewEventDraft(day)}
      />
    </header>
  )
}
