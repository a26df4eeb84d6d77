import { useLoad } from '../../../kit/data/index.ts'
import { loadCalendars } from './automation.ts'
import type { CalendarWorkflowDraft } from './workflowDraft.ts'

export type CalendarChoice = ReturnType<typeof useCalendarChoice>

/** Loads the calendars of the selected account, and checks whether the selected one is among them. */
export function useCalendarChoice(
  siteId: number | string,
  { source_kind, connection_uuid, calendar_id }: CalendarWorkflowDraft,
) {
  const calendars = useLoad(
    ['site calendars', siteId, connection_uuid],
    (signal) => loadCalendars(siteId, connection_uuid, signal),
    { enabled: source_kind !== 'feed' && connection_uuid !== '' },
  )
  const isListed = calendars.data?.some(({ id }) => id === calendar_id) ?? false
  return {
    calendars,
    /** Whether a calendar is selected that the account doesn't have, or hasn't been loaded yet. */
    isMissing: calendar_id !== '' && !isListed,
    /** Whether a calendar is selected that the account certainly has. */
    isAvailable: isListed && !calendars.error && !calendars.refreshing,
  }
}
