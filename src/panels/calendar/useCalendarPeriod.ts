import { useMemo, useState } from 'react'
import { useSelectedPeriod } from '../../kit/data/index.ts'
import { deviceTimeZone } from '../../lib/time.ts'
import { addDaysToIsoDate, zonedDateKey } from '../../lib/timeZones.ts'
import { calendarViewDays, shiftCalendarRange, type CalendarView } from './days.ts'

export type CalendarPeriod = ReturnType<typeof useCalendarPeriod>

/** Holds which days the calendar displays. */
export function useCalendarPeriod(zone: string) {
  const [view, setView] = useState<CalendarView>('agenda')
  // Accounts without a time zone setting use UTC. For them, use the device's time zone, because in
  // UTC "today" can already be tomorrow.
  const getToday = (now: Date) => zonedDateKey(now, zone === 'UTC' ? deviceTimeZone() : zone)
  const [anchor, setAnchor] = useSelectedPeriod(getToday)
  const days = useMemo(() => calendarViewDays(anchor, view), [anchor, view])
  return {
    view,
    setView,
    /** The selected date. The calendar displays the days, the week or the month around it. */
    anchor,
    setAnchor,
    days,
    firstDay: days[0]!,
    dayAfterLast: addDaysToIsoDate(days.at(-1)!, 1),
    getToday,
    goToToday: () => setAnchor(getToday(new Date())),
    /** Moves to a later period, or to an earlier one if `steps` is negative. */
    shift: (steps: number) => setAnchor(shiftCalendarRange(anchor, view, steps)),
  }
}
