import type { Action } from '../../kit/data/index.ts'
import { useToast } from '../../kit/ui/index.ts'
import { formatDateTime, formatLocalIsoDateTime, parseTimeFromService } from '../../lib/time.ts'
import {
  rescheduleReminder,
  saveReminderMessage,
  skipNextOccurrence,
  toggleSeriesPause,
  type Reminder,
} from './reminders.ts'
import { useReminderForm, type SaveRequest } from './useReminderForm.ts'

/**
 * Changes that the user makes in the row of a reminder. The message and the date have a form each,
 * and the others a button.
 */
export function useReminderChanges(
  reminders: readonly Reminder[],
  reloadReminders: () => Promise<unknown>,
  action: Action,
) {
  const announce = useToast('screen-reader')

  /**
   * Saves a change to a reminder. Reloads the list afterwards, because the service calculates when
   * the reminder is due next.
   */
  const saveReminderAndReload = ({ actionName, reminder, send, onSaved }: SaveRequest) =>
    action.run(`${actionName} ${reminder.id}`, reminder.message, async () => {
      await send()
      await reloadReminders()
      onSaved?.()
    })

  const messageForm = useReminderForm(reminders, saveReminderAndReload, {
    actionName: 'message',
    getSavedText: ({ message }) => message,
    saveText: saveReminderMessage,
    announceSaved: () => announce('Message saved.'),
  })
  const dateForm = useReminderForm(reminders, saveReminderAndReload, {
    actionName: 'date',
    getSavedText: getReminderTimeForInput,
    formatUnsavedText: (time) => formatDateTime(time, { ifNoZone: 'local' }),
    saveText: rescheduleReminder,
    announceSaved: () => announce('Rescheduled.'),
  })

  return {
    messageForm,
    dateForm,
    /** Whether this change of the reminder is being saved. */
    isSaving: (actionName: SaveRequest['actionName'], reminder: Reminder) =>
      action.isBusy(`${actionName} ${reminder.id}`),
    togglePause: (reminder: Reminder) =>
      saveReminderAndReload({
        actionName: 'pause',
        reminder,
        send: () => toggleSeriesPause(reminder),
      }),
    async skipNext(reminder: Reminder) {
      const { next_instance_id: occurrenceId } = reminder
      if (!occurrenceId) return
      const isSkipped = await saveReminderAndReload({
        actionName: 'skip',
        reminder,
        send: () => skipNextOccurrence(occurrenceId),
      })
      if (isSkipped) announce('Skipped.')
    },
  }
}

/** Returns the time of a reminder for an input field, in the time zone of the device. */
function getReminderTimeForInput({ remind_at }: Reminder): string {
  const date = parseTimeFromService(remind_at)
  return date ? formatLocalIsoDateTime(date) : ''
}
