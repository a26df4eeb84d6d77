import { usePanelAdapter } from '../../kit/context/index.ts'
import type { Reminder, ReminderFilter } from './reminders.ts'
import type { ReminderForm } from './useReminderForm.ts'

interface ReportedReminders {
  filter: ReminderFilter
  isAdding: boolean
  isLoading: boolean
  messageForm: ReminderForm
  dateForm: ReminderForm
  /** The reminder whose deletion the user is being asked to confirm. */
  reminderToDelete: Reminder | undefined
}

/** Tells the assistant which reminder the user is changing, and which input isn't saved yet. */
export function useReportRemindersToAssistant(panel: ReportedReminders) {
  const { filter, isAdding, isLoading, messageForm, dateForm, reminderToDelete } = panel
  const selectedReminder = messageForm.reminder ?? dateForm.reminder ?? reminderToDelete
  usePanelAdapter({
    // Don't describe the list to the assistant while a reminder is being added. The form for the
    // new reminder describes itself.
    ...(!isAdding && { view: filter }),
    selected: { reminder_id: selectedReminder?.id ?? null },
    filters: { status: filter },
    loading: isLoading,
    dirty: messageForm.reminder !== null || dateForm.reminder !== null,
    // Use a getter, so that the assistant always reads the latest input.
    get draft() {
      return {
        ...(messageForm.reminder && { message: messageForm.getText() }),
        ...(dateForm.reminder && { remind_at: dateForm.getText() }),
      }
    },
    guidance: GUIDANCE,
  })
}

export const GUIDANCE =
  'Reminder controls: recurring schedule, skip next or one date, pause/resume/cancel series, snooze, done, completion history. Drafts are unsaved. Chat uses the same reminder owner; reads required before writes.'
