import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import { warnBeforeUnload } from '../context/leavePage.ts'
import { createUnsavedInput } from '../context/unsavedInput.ts'
import type { UnsavedInputTracker } from '../context/unsavedInputTracker.ts'
import { isAbortedRequest } from './useActionRunner.ts'
import { alertFailureOnce } from './useFailureAlertAfterLeaving.ts'

interface BackgroundSave {
  inputTracker: UnsavedInputTracker
  isViewMounted: () => boolean
  save: () => Promise<unknown>
  /** Names the record in the alert after a failure. */
  recordTitle: string | undefined
}

/**
 * Saves a change that is already displayed. Until it has finished, the browser asks before the page
 * unloads. If it fails, a closed panel opens again, and users who have left the view get an alert.
 */
export async function saveInBackground({
  inputTracker,
  isViewMounted,
  save,
  recordTitle,
}: BackgroundSave): Promise<void> {
  const isSavePending = () => true
  const input = createUnsavedInput({ isDirty: isSavePending, isSaving: isSavePending })
  const removeInput = inputTracker.add(input)
  const stopWarning = warnBeforeUnload(isSavePending)
  try {
    await save()
  } catch (failure) {
    // Report the failure before removing the input: a closed panel only reopens for input that it
    // still tracks.
    const isReopened = inputTracker.handleSaveEnd(input, false)
    const canUserSeeError = isReopened || (inputTracker.isOpen() && isViewMounted())
    if (!canUserSeeError) alertFailure(recordTitle, failure)
    throw failure
  } finally {
    stopWarning()
    removeInput()
  }
  // Report the success after removing the input: the panel counts as saving while it tracks it.
  inputTracker.handleSaveEnd(input, true)
}

function alertFailure(recordTitle: string | undefined, failure: unknown) {
  if (recordTitle) alertFailureOnce(`${recordTitle}: ${getErrorMessage(failure)}`, failure)
  else showSaveFailureAlert('Your last changes', failure)
}

/**
 * Alerts the user that changes may not have been saved. Use it if the form with these changes is no
 * longer displayed.
 */
export function showSaveFailureAlert(changesDescription: string, failure: unknown): void {
  if (!isAbortedRequest(failure))
    alertFailureOnce(
      `${changesDescription} may not have been saved. ${getErrorMessage(failure)}`,
      failure,
    )
}
