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
import type { ViewProps } from './CalendarOverview.tsx'

/** Number of events that are rendered at first, and then each time the user scrolls to the end. */
const ENTRIES_PER_BATCH = 80

/** Lists the days that have events, with details of each event. */
export function Agenda({ calendar }: ViewProps) {
  const { zone, canAdd } = calendar
  const { days } = calendar.period
  const { eventsByDay } = calendar.eventSearch
  const entries = days.flatMap((day) =>
    (eventsByDay.get(day) ?? []).map((event) => ({ day, event })),
  )
  const [firstDay] = days
  const renderedEntries = useIncrementallyRenderedList(entries, firstDay, ENTRIES_PER_BATCH)
  if (entries.length === 0) return <EmptyAgenda calendar={calendar} />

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
                  onOpen={() => calendar.openEventDetails(event)}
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

function EmptyAgenda({ calendar }: ViewProps) {
  const { load, coverage } = calendar
  if (load.loading || load.isPreviousData) return <Skeleton />
  const areAllEventsFilteredOut = load.data && load.data.events.length > 0
  // Say this even if some calendars couldn't be loaded, because it is still true.
  if (areAllEventsFilteredOut)
    return (
      <EmptyState
        icon="search"
        title="No matching events"
        text="Try different keywords or dates."
      />
    )
  const isComplete = load.data && !load.error && getOutdatedCalendars(coverage).length === 0
  // Without events from all calendars, it's unknown whether there are none.
  if (!isComplete) return null
  return (
    <EmptyState
      icon={<EmptyPicture />}
      title="No events in this view"
      text="Add an event or choose more calendars."
    />
  )
}
