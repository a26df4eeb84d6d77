/*
 * Renders the calendar as a single row that summarizes the next event or reminder and expands to
 * the full list. The view store remembers which rows are expanded and also holds the calendar
 * store, which is asked to reload on expansion. The expanded content reads the calendar again
 * through the same hooks, so it updates by itself when the reload brings new events.
 */
import { useStore } from '../../../kit/data/index.ts'
import { Notice } from '../../../kit/ui/index.ts'
import { ModuleCardButtons } from '../modules/ModuleCardButtons.tsx'
import { ModuleRow } from '../modules/ModuleRow.tsx'
import { ModuleNote, ModuleLines } from '../modules/moduleParts.tsx'
import type { CardButton } from '../modules/moduleData.ts'
import { useViewStore } from '../createDashboardViewStore.ts'
import { useShownDashboardModules } from '../shownModules.ts'
import {
  describeCalendarSync,
  describeMissingCalendar,
  getCalendarName,
  getCalendarRowText,
} from './calendarLabels.ts'
import {
  CalendarSourceMenu,
  getEventLines,
  getReminderLines,
  OPEN_CALENDAR,
  OPEN_REMINDERS,
  SyncCalendarButton,
  CALENDAR_AND_REMINDERS_TITLE,
  useCalendar,
  useRemindersUnlessSeparateModule,
} from './calendarParts.tsx'

/**
 * Offered in the expanded row only while no calendar source exists.
 */
const CONNECT_CALENDAR: CardButton = {
  label: 'Connect calendar',
  target: { profile: 'accounts' },
  quiet: true,
}

/** Row that expands to show the calendar. Expanding it reloads the events. */
export function CalendarRow() {
  const view = useViewStore()
  const isOpen = useStore(view, ({ expandedRows }) => expandedRows.includes('calendar'))
  const { isNarrow } = useShownDashboardModules()
  const { selectedSource, sources, events } = useCalendar()
  // Null if the dashboard has a separate module for them.
  const reminders = useRemindersUnlessSeparateModule()
  const toggleCalendar = () => {
    view.toggleRow('calendar')
    // `isOpen` still has its value from before the toggle, so false means that the row is just
    // being opened. Closing it does not reload.
    if (!isOpen) void view.calendarStore.reload()
  }
  return (
    <ModuleRow
      label={reminders ? CALENDAR_AND_REMINDERS_TITLE : 'Calendar'}
      detail={getCalendarRowText({
        source: selectedSource,
        sources,
        events,
        reminders: reminders ?? [],
        isNarrow,
      })}
      expansion={{ isOpen, onToggle: toggleCalendar, content: <ExpandedRowContent /> }}
    />
  )
}

function ExpandedRowContent() {
  // An error takes precedence over a warning, so at most one notice appears. The note about
  // missing events is left out after an error, because an empty list then does not prove that
  // there are no events.
  const { selectedSource, sources, events, snapshot, error, warning, isLoading } = useCalendar()
  // An empty array still counts as present in the checks below, so the button for reminders
  // remains when none are coming up. Only null removes it.
  const reminders = useRemindersUnlessSeparateModule()
  // Events come before reminders, and the two are not merged by time. Unlike the card, which stops
  // at two entries, this list includes all of them.
  const lines = [...getEventLines(events), ...getReminderLines(reminders ?? [])]
  return (
    <section aria-label="Upcoming calendar and reminders">
      <h3 className="qv-module-heading">
        {getCalendarName(selectedSource) || CALENDAR_AND_REMINDERS_TITLE}
      </h3>
      {!selectedSource && <CalendarSourceMenu />}
      {lines.length > 0 && <ModuleLines lines={lines} />}
      {(error ?? warning) && <Notice tone="warning">{error ?? warning}</Notice>}
      {events.length === 0 && !error && (
        <ModuleNote>
          {selectedSource
            ? 'No upcoming events in this saved view.'
            : `${describeMissingCalendar(sources)}.`}
        </ModuleNote>
      )}
      <output className="qv-module-state">
        {describeCalendarSync(snapshot, 'Saved dashboard view.')}
        {isLoading && ' Checking this calendar…'}
      </output>
      <ModuleCardButtons
        buttons={[
          OPEN_CALENDAR,
          ...(reminders ? [OPEN_REMINDERS] : []),
          ...(sources.length > 0 ? [] : [CONNECT_CALENDAR]),
        ]}
      >
        {selectedSource && <SyncCalendarButton />}
      </ModuleCardButtons>
    </section>
  )
}
