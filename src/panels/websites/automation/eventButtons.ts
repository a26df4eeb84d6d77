/*
 * Decides which actions a user can take on an imported event, from its state, its `can_resend`
 * flag and whether it has a WordPress event ID. The checks are independent and run in a fixed
 * order, so one event can get several buttons, and their order in the array is the order of the
 * checks.
 */
import type { CalendarImportItem, ImportedEventAction } from './automation.ts'

interface EventButton {
  eventAction: ImportedEventAction
  label: string
  isMainButton?: boolean
  /** Displayed next to the button. */
  help?: { title: string; text: string }
}

/** Returns the buttons of an imported event. They depend on its state. */
export function getEventButtons(importedEvent: CalendarImportItem): EventButton[] {
  // `state` is plain text from the service, not a union, so a misspelled state in a check below
  // wouldn't be a type error. A state that no check knows adds no button.
  const { state, can_resend: canResend, wp_event_id: eventId } = importedEvent
  const buttons: EventButton[] = []
  if (canResend)
    buttons.push({ eventAction: 'resend', label: 'Resend saved event', isMainButton: true })
  if (state === 'review' || state === 'missing')
    buttons.push({
      eventAction: 'approve',
      label: isRemovedFromCalendar(importedEvent) ? 'Approve moving to draft' : 'Approve & publish',
      isMainButton: true,
    })
  // Resending takes the place of retrying: a failed event with `can_resend` gets "Resend saved
  // event" and the dismiss button, but no "Retry this item".
  if (state === 'failed' && !canResend)
    buttons.push({ eventAction: 'retry', label: 'Retry this item', isMainButton: true })
  if (state === 'uncertain' && eventId)
    buttons.push({ eventAction: 'recheck', label: 'Recheck saved WordPress event' })
  // Needs an existing WordPress event to act on. An uncertain event with ID 12 gets recheck,
  // timezone and dismiss buttons; without an ID, only dismiss remains.
  if ((state === 'published' || state === 'uncertain') && eventId)
    buttons.push({
      eventAction: 'align_timezone',
      label: 'Apply workflow timezone to existing event',
    })
  if (state === 'queued' || state === 'ready')
    buttons.push({
      eventAction: 'cancel',
      label: 'Cancel pending event',
      help: {
        title: 'Cancel pending event',
        text: 'Stops this calendar occurrence, including after the workflow resumes. It makes no changes to WordPress.',
      },
    })
  if (['review', 'missing', 'failed', 'uncertain'].includes(state))
    buttons.push({
      eventAction: 'dismiss',
      label: state === 'uncertain' ? 'Dismiss from attention' : 'Dismiss this version',
      help: {
        title: 'Dismiss event',
        text: 'Clears this alert in Quorvin. An uncertain occurrence will not be retried automatically, even if calendar details or workflow settings change. WordPress is unchanged.',
      },
    })
  return buttons
}

export const isRemovedFromCalendar = ({ event, state }: CalendarImportItem) =>
  event.cancelled || state === 'missing'

/** After a final action, an event is only listed under "All imported events". */
export const isFinalAction = (eventAction: ImportedEventAction) =>
  eventAction === 'cancel' || eventAction === 'dismiss'
