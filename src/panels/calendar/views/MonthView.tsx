import { formatWeekdayAndDate, formatWeekday } from '../labels.ts'
import type { ViewProps } from './CalendarOverview.tsx'
import { DayEvents } from './DayEvents.tsx'
import { DayHeading } from './DayHeading.tsx'

export function MonthView({ calendar }: ViewProps) {
  const { days, anchor } = calendar.period
  const { eventsByDay } = calendar.eventSearch
  return (
    <div className="qv-cal-month">
      {days.slice(0, 7).map((day) => (
        <span key={day} className="qv-cal-weekday" title={formatWeekday(day, 'long')}>
          {formatWeekday(day)}
        </span>
      ))}
      {days.map((day) => {
        const events = eventsByDay.get(day) ?? []
        const isOutside = day.slice(0, 7) !== anchor.slice(0, 7)
        return (
          <section
            key={day}
            className={isOutside ? 'qv-cal-cell qv-cal-outside' : 'qv-cal-cell'}
            aria-label={formatWeekdayAndDate(day)}
          >
            <DayHeading calendar={calendar} day={day} />
            <DayEvents
              calendar={calendar}
              day={day}
              events={events}
              moreLabel={`Show all ${events.length} events on ${formatWeekdayAndDate(day)}`}
            />
          </section>
        )
      })}
    </div>
  )
}
