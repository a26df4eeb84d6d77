import { useIncrementallyRenderedList } from '../../../kit/data/index.ts'
import {
  EmptyPicture,
  EmptyState,
  IconButton,
  List,
  LoadMoreAtListEnd,
  Row,
  Skeleton,
} from '../../../kit/ui/index.ts'
import {
  getCalendarColorStyle,
  formatShortWeekdayAndDate,
  formatEventTimeOnDay,
} from '../labels.ts'
import { getOutdatedCalendars } from './OutdatedCalendarsNotice.tsx'
import type { ViewProps } from './CalendarScreen.tsx'

/** Lists the days that have events, with details of each event. */
export function Agenda({ calendar }: ViewProps) {
  const { zone, load, coverage, canAdd } = calendar
  const { days } = calendar.period
  const { eventsByDay } = calendar.filteredEvents
  const entries = days.flatMap((day) =>
    (eventsByDay.get(day) ?? []).map((event) => ({ day, event })),
  )
  const renderedEntries = useIncrementallyRenderedList(entries, days[0], 80)
  if (entries.length === 0) {
    if (load.loading || load.isPreviousData) return <Skeleton />
    // Events were loaded, but none match the search and filter. Say so even if some calendars
    // couldn't be loaded, because it is still true.
    if (load.data?.events.length)
      return (
        <EmptyState
          icon="search"
          title="No matching events"
          text="Try different keywords or dates."
        />
      )
    const isComplete = load.data && !load.error && getOutdatedCalendars(coverage).length === 0
    return isComplete ? (
      <EmptyState
        icon={<EmptyPicture />}
        title="No events in this view"
        text="Add an event or choose more calendars."
      />
    ) : null
  }

  const renderedDays = new Set(renderedEntries.items.map(({ day }) => day))
  return (
    <>
      {[...renderedDays].map((day) => {
        const entriesOfDay = renderedEntries.items.filter((entry) => entry.day === day)
        return (
          <section key={day} className="qv-cal-day" aria-label={formatShortWeekdayAndDate(day)}>
            <header>
              <h4>{formatShortWeekdayAndDate(day)}</h4>
              <IconButton
                icon="add"
                label={`Add event on ${formatShortWeekdayAndDate(day)}`}
                disabled={!canAdd}
                onClick={() => calendar.openNewEventDraft(day)}
              />
            </header>
            <List>
              {entriesOfDay.map(({ event }) => (
                <Row
                  key={event.key}
                  className="qv-cal-entry"
                  style={getCalendarColorStyle(event)}
                  startContent={
                    <span className="qv-cal-time">{formatEventTimeOnDay(event, zone, day)}</span>
                  }
                  title={
                    <>
                      <span className="qv-hidden-text">View </span>
                      {event.summary}
                    </>
                  }
                  note={`${event.calendar_name}${event.busy ? '' : ' · Free'}`}
                  onOpen={() => calendar.select(event)}
                />
              ))}
            </List>
          </section>
        )
      })}
      <LoadMoreAtListEnd list={renderedEntries} />
    </>
  )
}
