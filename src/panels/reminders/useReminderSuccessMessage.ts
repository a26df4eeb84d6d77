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
export function useReminderSuccessMessage(visibleReminders: readonly Reminder[]) {
  const [message, setMessage] = useState<SuccessMessage | null>(null)
  /**
   * Whether the changed reminder is no longer in the displayed list, or has changed between pending
   * and delivered. The message is then displayed above the list, and not in its row.
   */
  const isAboveList =
    message !== null &&
    !visibleReminders.some(
      (reminder) =>
        reminder.id === message.reminder.id &&
        isReminderDelivered(reminder) === isReminderDelivered(message.reminder),
    )
  return {
    text: message?.text ?? null,
    isAboveList,
    isInRowOf: ({ id }: Reminder) => message?.reminder.id === id && !isAboveList,
    show: (reminder: Reminder, text: string) => setMessage({ reminder, text }),
    clear: () => setMessage(null),
    /** Clears the message if it is about this reminder. */
    clearIfAbout: ({ id }: Reminder) =>
      setMessage((current) => (current?.reminder.id === id ? null : current)),
  }
}
