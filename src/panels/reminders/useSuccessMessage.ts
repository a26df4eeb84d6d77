import { useState } from 'react'
import { isReminderDelivered, type Reminder } from './reminders.ts'

/** The service's message after a change, such as "done" or "snooze". */
interface SuccessMessage {
  /** The reminder before the change. */
  reminder: Reminder
  text: string
}

/**
 * Holds the message about the last change in `ReminderOccurrenceControls`. The controls can't hold
 * it themselves, because they are remounted if the reminder moves to another place in the list.
 */
export function useSuccessMessage(visibleReminders: readonly Reminder[]) {
  const [successMessage, setSuccessMessage] = useState<SuccessMessage | null>(null)
  const isInSameRow = (reminder: Reminder) =>
    reminder.id === successMessage?.reminder.id &&
    isReminderDelivered(reminder) === isReminderDelivered(successMessage.reminder)
  return {
    successMessage,
    setSuccessMessage,
    /**
     * Whether the changed reminder is no longer in the displayed list, or has changed between
     * pending and delivered. The message is then displayed above the list, and not in its row.
     */
    isSuccessMessageAboveList: successMessage !== null && !visibleReminders.some(isInSameRow),
  }
}
