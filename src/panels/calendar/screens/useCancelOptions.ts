import { useState } from 'react'
import { isConflictError } from '../../../lib/http.ts'
import { isRequestOutcomeUnknown } from '../../../lib/retryIds.ts'
import { cancelCalendarEvent } from '../calendar.ts'
import type { CalendarEvent } from '../events.ts'
import type { CalendarState } from '../useCalendarState.ts'

interface CancelOption {
  label: string
  onConfirm: () => Promise<void>
}

interface CancelOptions {
  cancelOption: CancelOption
  /** Only set if the user can choose between this occurrence and the entire series. */
  otherCancelOption?: CancelOption
}

/**
 * Returns what the user can cancel: the event or, if it repeats, this occurrence or the entire
 * series.
 */
export function useCancelOptions(calendar: CalendarState, event: CalendarEvent): CancelOptions {
  /** Whether the response to a cancellation was lost, so that the event may already be canceled. */
  const [isUnconfirmed, setUnconfirmed] = useState(false)

  const sendCancellation = async (canceledEvent: CalendarEvent, occurrenceId?: string) => {
    try {
      await cancelCalendarEvent(canceledEvent, occurrenceId)
    } catch (failure) {
      if (isRequestOutcomeUnknown(failure)) setUnconfirmed(true)
      throw failure
    }
  }
  const reloadAndCheckIfDeleted = async () =>
    (await calendar.load.reload()) &&
    !(await calendar.load.waitForData()).events.some(({ key }) => key === event.key)
  const showResult = async (message: string) => {
    await calendar.showMessageAndUpdateCalendar(message)
    calendar.closeScreenIfStillOpen()
  }

  const cancelOccurrence = async (occurrenceId: string) => {
    try {
      await sendCancellation(event, occurrenceId)
    } catch (failure) {
      // An earlier cancellation may have worked although its response was lost. This request then
      // fails with a conflict.
      const mayBeCanceled = isUnconfirmed && isConflictError(failure)
      if (!mayBeCanceled || !(await reloadAndCheckIfDeleted())) throw failure
    }
    await showResult('Occurrence cancelled.')
  }
  const cancelEntireEvent = async () => {
    // If the displayed occurrence was already canceled, its revision is outdated. Any other
    // occurrence identifies the series as well.
    const latestEvent = calendar.findEventOrOtherOccurrence(event)
    // If an earlier cancellation has worked although its response was lost, the service responds
    // with 404 now, which counts as a success.
    await sendCancellation(latestEvent)
    await showResult('Event cancelled.')
  }

  const entireEventOption = {
    label: event.recurrence ? 'Entire series' : 'Confirm cancellation',
    onConfirm: cancelEntireEvent,
  }
  // Only offer to cancel this occurrence alone if it has its own ID.
  const { occurrence } = event
  if (!occurrence) return { cancelOption: entireEventOption }
  return {
    cancelOption: { label: 'This occurrence', onConfirm: () => cancelOccurrence(occurrence) },
    otherCancelOption: entireEventOption,
  }
}
