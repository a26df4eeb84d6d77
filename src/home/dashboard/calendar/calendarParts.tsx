import { useStore } from '../../../kit/data/index.ts'
import { Button, SelectMenu } from '../../../kit/ui/index.ts'
import type { CardButton } from '../modules/moduleData.ts'
import type { CalendarView, Sections } from '../records.ts'
import { useDashboardSection } from '../useDashboardSection.ts'
import { useViewStore } from '../createDashboardViewStore.ts'
import { useShownDashboardModules } from '../shownModules.ts'
import { formatCalendarSourceLabel } from './calendarLabels.ts'

// What the row and the card of the calendar module have in common.

export const CALENDAR_AND_REMINDERS_TITLE = 'Calendar & Reminders'

export const OPEN_CALENDAR: CardButton = { label: 'Open Calendar', target: { panel: 'calendar' } }
export const OPEN_REMINDERS: CardButton = {
  label: 'Open Reminders',
  target: { panel: 'reminders' },
  quiet: true,
}

/** Returns the selected calendar with its events, and `sources`: all calendars of the user. */
export function useCalendar() {
  const { calendarStore } = useViewStore()
  const { sources } = useDashboardSection('calendar')
  return { ...useStore(calendarStore), sources }
}

/**
 * Returns the reminders to show next to the events. Null if the dashboard has a separate module for
 * them.
 */
export function useRemindersUnlessSeparateModule(): Sections['reminders'] | null {
  const reminders = useDashboardSection('reminders')
  const { names } = useShownDashboardModules()
  return names.includes('reminders') ? null : reminders
}

export const getEventLines = (events: CalendarView['events']) =>
  events.map(({ id, title, display_time }) => ({ id: `event ${id}`, title, detail: display_time }))

export const getReminderLines = (reminders: Sections['reminders']) =>
  reminders.map(({ id, message, display_time }) => ({
    id: `reminder ${id}`,
    title: message,
    detail: display_time,
  }))

export function SyncCalendarButton() {
  const { calendarStore } = useViewStore()
  const { isLoading } = useCalendar()
  return (
    <Button size="small" tone="quiet" busy={isLoading} onClick={() => void calendarStore.syncNow()}>
      Sync calendar now
    </Button>
  )
}

/** Menu for selecting the calendar whose events are displayed. */
export function CalendarSourceMenu() {
  const { calendarStore } = useViewStore()
  const { sources, selectedSource } = useCalendar()
  if (sources.length === 0) return null
  return (
    <SelectMenu
      label="Calendar"
      hideLabel
      assistantFieldName="calendarSource"
      value={selectedSource?.key ?? ''}
      onChange={(key) => void calendarStore.selectSource(key)}
      options={[
        ...(selectedSource ? [] : [{ value: '', label: 'Choose…', disabled: true }]),
        ...sources.map((it) => ({ value: it.key, label: formatCalendarSourceLabel(it) })),
      ]}
    />
  )
}
