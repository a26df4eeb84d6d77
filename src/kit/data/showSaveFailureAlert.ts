import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import { isAbortedRequest } from './useActionRunner.ts'
import { alertFailureOnce } from './useFailureAlertAfterLeaving.ts'

/**
 * Alerts the user that changes may not have been saved. Use it if the form with these changes is no
 * longer displayed. Text in `unsavedParts` is quoted, so that the user can type it again.
 */
export function showSaveFailureAlert(
  failure: unknown,
  unsavedParts: readonly unknown[] = [],
): void {
  if (isAbortedRequest(failure)) return
  const canQuoteInput =
    unsavedParts.length > 0 && unsavedParts.every((part) => typeof part === 'string')
  const changes = canQuoteInput ? `“${unsavedParts.join('”, “')}”` : 'Your last changes'
  alertFailureOnce(`${changes} may not have been saved. ${getErrorMessage(failure)}`, failure)
}
