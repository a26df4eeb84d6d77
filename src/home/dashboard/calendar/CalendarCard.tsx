/*
 * Renders the calendar as a dashboard card, with the reminders in a second tab unless they have
 * their own module. The chosen tab is kept in the view store, while the events, sources and load
 * state come from `useCalendar`, which each part calls for itself. The calendar tab shows the sync
 * state and problems above the events, and `NextEvents` picks either event lines or one
 * explanatory note.
 */
import { useStore } from '../../../kit/data/index.ts'
import { PanelTabs } from '../../../kit/ui/index.ts'
import { ModuleCard } from '../modules/ModuleCard.tsx'
import { ModuleNote, ModuleLines } from '../modules/moduleParts.tsx'
import type { Sections } from '../records.ts'
import { useDashboardSection } from '../useDashboardSection.ts'
import { useViewStore } from '../createDashboardViewStore.ts'
import { describeCalendarSync, formatCalendarPeriod } from './calendarLabels.ts'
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

const TABS = [
  { value: 'calendar', label: 'Calendar' },
  { value: 'reminders', label: 'Reminders' },
] as const

/** Card with the next events and, in a second tab, the next reminders. */
export function CalendarCard() {
  const view = useViewStore()
  // The stored tab can still be `reminders` when the reminders have a separate module. The content
  // therefore also checks `reminders` and falls back to the calendar, since no tabs are shown for
  // switching back.
  const tab = useStore(view, ({ calendarTab }) => calendarTab)
  const { selectedSource } = useCalendar()
  // Null if the dashboard has a separate module for them.
  const reminders = useRemindersUnlessSeparateModule()
  // Both tabs use this text in their empty states, so they name the same period.
  const periodLabel = formatCalendarPeriod(useDashboardSection('preferences'))
  return (
    <ModuleCard
      title={reminders ? CALENDAR_AND_REMINDERS_TITLE : undefined}
      settingsLabel="Configure Calendar and Reminders window"
      buttons={reminders ? [OPEN_CALENDAR, OPEN_REMINDERS] : [OPEN_CALENDAR]}
      footer={selectedSource && <SyncCalendarButton />}
    >
      {reminders && (
        <PanelTabs
          label="Calendar or reminders"
          value={tab}
          onChange={(calendarTab) => view.change({ calendarTab })}
          options={TABS}
        />
      )}
      {reminders && tab === 'reminders' ? (
        <RemindersTab reminders={reminders} periodLabel={periodLabel} />
      ) : (
        <CalendarTab periodLabel={periodLabel} />
      )}
    </ModuleCard>
  )
}

function CalendarTab({ periodLabel }: { periodLabel: string }) {
  // An error does not replace the events: it is shown above any that are already loaded.
  const { snapshot, error, warning } = useCalendar()
  return (
    <>
      <CalendarSourceMenu />
      <p className="qv-module-state">{describeCalendarSync(snapshot, 'No saved sync time.')}</p>
      {warning && <p className="qv-module-warning">{warning}</p>}
      {error && <p className="qv-module-warning">{error}</p>}
      <NextEvents periodLabel={periodLabel} />
    </>
  )
}

/** The next events, or the reason why there are none. */
function NextEvents({ periodLabel }: { periodLabel: string }) {
  const { sources, selectedSource, events, error, isLoading } = useCalendar()
  // Events come first, so loaded ones stay visible during a reload or after an error. The checks
  // below apply only when there are none, and their order decides which reason is given.
  if (events.length > 0) return <ModuleLines lines={getEventLines(events.slice(0, 2))} />
  if (isLoading) return <ModuleNote>Checking that calendar…</ModuleNote>
  // `CalendarTab` already shows the error, and a note about an empty calendar would be misleading
  // after a failed load.
  if (error) return null
  // Must precede the next check, because without any source there is nothing to choose from.
  if (sources.length === 0) return <ModuleNote>No calendar is connected.</ModuleNote>
  if (!selectedSource) return <ModuleNote>Choose a calendar.</ModuleNote>
  return <ModuleNote>No events are scheduled in {periodLabel} for this calendar.</ModuleNote>
}

interface RemindersTabProps {
  reminders: Sections['reminders']
  periodLabel: string
}

function RemindersTab({ reminders, periodLabel }: RemindersTabProps) {
  // An empty array means that there are no reminders to list, unlike null, which removes the tab
  // altogether.
  if (reminders.length === 0)
    return <ModuleNote>No reminders are coming up in {periodLabel}.</ModuleNote>
  return <ModuleLines lines={getReminderLines(reminders.slice(0, 2))} />
}
