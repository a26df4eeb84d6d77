import { useClock } from '../../../kit/data/index.ts'
import { joinClassNames } from '../../../kit/ui/joinClassNames.ts'
import { IconButton } from '../../../kit/ui/index.ts'
import { zonedDateKey } from '../../../lib/timeZones.ts'
import { formatWeekdayAndDate, formatWeekday } from '../labels.ts'
import type { CalendarState } from '../useCalendarState.ts'

interface DayHeadingProps {
  calendar: CalendarState
  day: string
  showsWeekday?: boolean
}

/** Heading of a day in the calendar: its number, and a button to add an event. */
export function DayHeading({ calendar, day, showsWeekday = false }: DayHeadingProps) {
  const isToday = useClock(60_000, (now) => zonedDateKey(new Date(now), calendar.zone) === day)
  return (
    <header className={joinClassNames('qv-cal-day-heading', isToday && 'qv-cal-today')}>
      <h4 aria-current={isToday ? 'date' : undefined}>
        {showsWeekday && <span>{formatWeekday(day)}</span>}
        <b>{Number(day.slice(8))}</b>
      </h4>
      <IconButton
        icon="add"
        label={`Add event on ${formatWeekdayAndDate(day)}`}
        disabled={!calendar.canAdd}
        onClick={() => calendar.openNewEventDraft(day)}
      />
    </header>
  )
}
