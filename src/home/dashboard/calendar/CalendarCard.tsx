import { useStore } from '../../../kit/data/index.ts'
import { Button, SelectMenu, Notice, PanelTabs } from '../../../kit/ui/index.ts'
import { ModuleCard } from '../modules/ModuleCard.tsx'
import { ModuleCardButtons } from '../modules/ModuleCardButtons.tsx'
import { ModuleRow } from '../modules/ModuleRow.tsx'
import { Empty, ModuleLines } from '../modules/lines.tsx'
import type { CardButton } from '../modules/moduleData.ts'
import { formatUpcomingWeeks } from '../modules/selectors/personal.ts'
import { useDashboardSection } from '../useDashboardSection.ts'
import { useShownDashboardModules, useViewStore } from '../view.ts'
import {
  getCalendarRowText,
  getCalendarName,
  formatCalendarSourceLabel,
  describeCalendarSync,
  describeMissingCalendar,
} from './calendarLabels.ts'

const OPEN_CALENDAR: CardButton = { label: 'Open Calendar', target: { panel: 'calendar' } }
const OPEN_REMINDERS: CardButton = {
  label: 'Open Reminders',
  target: { panel: 'reminders' },
  quiet: true,
}
const CONNECT_CALENDAR: CardButton = {
  label: 'Connect calendar',
  target: { profile: 'accounts' },
  quiet: true,
}

const TITLE = 'Calendar & Reminders'
const TABS = [
  { value: 'calendar', label: 'Calendar' },
  { value: 'reminders', label: 'Reminders' },
] as const

/**
 * What the module's row and card have in common: the selected calendar with its events and the
 * store that loads them, all calendars, and the reminders.
 */
function useCalendarModuleData() {
  const { calendar } = useViewStore()
  const { source, events, snapshot, error, warning, isLoading } = useStore(calendar)
  const { sources } = useDashboardSection('calendar')
  const { names, isNarrow } = useShownDashboardModules()
  // Leave out the reminders if the dashboard also shows the separate module for reminders.
  const hasReminders = !names.includes('reminders')
  const allReminders = useDashboardSection('reminders')
  const reminders = hasReminders ? allReminders : []
  return {
    calendar,
    source,
    events,
    snapshot,
    error,
    warning,
    isLoading,
    sources,
    reminders,
    hasReminders,
    isNarrow,
  }
}

const getEventRows = (events: ReturnType<typeof useCalendarModuleData>['events']) =>
  events.map(({ id, title, display_time }) => ({ id: `event ${id}`, title, detail: display_time }))

const getReminderRows = (reminders: ReturnType<typeof useCalendarModuleData>['reminders']) =>
  reminders.map(({ id, message, display_time }) => ({
    id: `reminder ${id}`,
    title: message,
    detail: display_time,
  }))

/** Row that expands to show the calendar. Expanding it reloads the events. */
export function CalendarRow() {
  const view = useViewStore()
  const isOpen = useStore(view, ({ expandedRows }) => expandedRows.includes('calendar'))
  const module = useCalendarModuleData()
  const toggleCalendar = () => {
    view.toggleRow('calendar')
    if (!isOpen) void module.calendar.refresh()
  }
  return (
    <ModuleRow
      label={module.hasReminders ? TITLE : 'Calendar'}
      detail={getCalendarRowText(module)}
      expansion={{ isOpen, onToggle: toggleCalendar, content: <ExpandedRowContent /> }}
    />
  )
}

function ExpandedRowContent() {
  const module = useCalendarModuleData()
  const { source, sources, events, snapshot, error, warning, isLoading } = module
  const { reminders, hasReminders } = module
  const calendarRows = [...getEventRows(events), ...getReminderRows(reminders)]
  const syncText = describeCalendarSync(snapshot, 'Saved dashboard view.')
  return (
    <section aria-label="Upcoming calendar and reminders">
      <h3 className="qv-module-heading">{getCalendarName(source) || TITLE}</h3>
      {!source && <CalendarSourceMenu />}
      {calendarRows.length > 0 && <ModuleLines lines={calendarRows} />}
      {(error ?? warning) && <Notice tone="warning">{error ?? warning}</Notice>}
      {events.length === 0 && !error && (
        <Empty>
          {source
            ? 'No upcoming events in this saved view.'
            : `${describeMissingCalendar(sources)}.`}
        </Empty>
      )}
      <output className="qv-module-state">
        {syncText}
        {isLoading && ' Checking this calendar…'}
      </output>
      <ModuleCardButtons
        buttons={[
          OPEN_CALENDAR,
          ...(hasReminders ? [OPEN_REMINDERS] : []),
          ...(sources.length > 0 ? [] : [CONNECT_CALENDAR]),
        ]}
      >
        {source && (
          <SyncButton isLoading={isLoading} onSync={() => void module.calendar.refresh(true)} />
        )}
      </ModuleCardButtons>
    </section>
  )
}

const SyncButton = ({ isLoading, onSync }: { isLoading: boolean; onSync: () => void }) => (
  <Button size="small" tone="quiet" busy={isLoading} onClick={onSync}>
    Sync calendar now
  </Button>
)

/** Card with the next events and, in a second tab, the next reminders. */
export function CalendarCard() {
  const view = useViewStore()
  const { calendar, source, isLoading, hasReminders } = useCalendarModuleData()
  const tab = useStore(view, ({ calendarTab }) => calendarTab)
  const periodLabel = formatUpcomingWeeks(useDashboardSection('preferences'))
  return (
    <ModuleCard
      title={hasReminders ? TITLE : undefined}
      settingsLabel="Configure Calendar and Reminders window"
      buttons={hasReminders ? [OPEN_CALENDAR, OPEN_REMINDERS] : [OPEN_CALENDAR]}
      footer={
        source && <SyncButton isLoading={isLoading} onSync={() => void calendar.refresh(true)} />
      }
    >
      {hasReminders && (
        <PanelTabs
          label="Calendar or reminders"
          value={tab}
          onChange={(calendarTab) => view.change({ calendarTab })}
          options={TABS}
        />
      )}
      {hasReminders && tab === 'reminders' ? (
        <RemindersTab periodLabel={periodLabel} />
      ) : (
        <CalendarTab periodLabel={periodLabel} />
      )}
    </ModuleCard>
  )
}

function CalendarTab({ periodLabel }: { periodLabel: string }) {
  const { snapshot, error, warning } = useCalendarModuleData()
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
  const { sources, source, events, error, isLoading } = useCalendarModuleData()
  if (events.length > 0) return <ModuleLines lines={getEventRows(events.slice(0, 2))} />
  if (isLoading) return <Empty>Checking that calendar…</Empty>
  if (error) return null
  if (sources.length === 0) return <Empty>No calendar is connected.</Empty>
  if (!source) return <Empty>Choose a calendar.</Empty>
  return <Empty>No events are scheduled in the next {periodLabel} for this calendar.</Empty>
}

function RemindersTab({ periodLabel }: { periodLabel: string }) {
  const { reminders } = useCalendarModuleData()
  if (reminders.length === 0)
    return <Empty>No reminders are coming up in the next {periodLabel}.</Empty>
  return <ModuleLines lines={getReminderRows(reminders.slice(0, 2))} />
}

function CalendarSourceMenu() {
  const { calendar, sources, source } = useCalendarModuleData()
  if (sources.length === 0) return null
  return (
    <SelectMenu
      label="Calendar"
      hideLabel
      field="calendarSource"
      value={source?.key ?? ''}
      onChange={(key) => void calendar.selectSource(key)}
      options={[
        ...(source ? [] : [{ value: '', label: 'Choose…', disabled: true }]),
        ...sources.map((it) => ({ value: it.key, label: formatCalendarSourceLabel(it) })),
      ]}
    />
  )
}
