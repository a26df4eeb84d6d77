import { use, useEffect, useRef } from 'react'
import { OpenContext } from '../context/panelContexts.ts'
import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import { alertAfterTyping } from '../page/browserDialogs.ts'

/**
 * Returns `alertIfLeft(text, failure)`, for work that can fail after the user has left the view. If
 * the user has left, it shows an alert and returns true. Otherwise, it returns false, and the view
 * should show the error itself.
 */
export function useFailureAlertAfterLeaving(
  isShown = true,
): (text: string, failure?: unknown) => boolean {
  const isOpen = use(OpenContext)
  const isInView = useRef(false)
  useEffect(() => {
    isInView.current = isOpen && isShown
    return () => {
      isInView.current = false
    }
  }, [isOpen, isShown])
  return (text, failure) => {
    if (!isInView.current) alertFailureOnce(text, failure)
    return !isInView.current
  }
}

const reported = new WeakSet<object>()

/**
 * Shows an alert, but only once per failure, because several callers can wait for the same request.
 */
export function alertFailureOnce(text: string, failure: unknown): void {
  if (failure instanceof Error && reported.has(failure)) return
  if (failure instanceof Error) reported.add(failure)
  alertAfterTyping(text)
}

/**
 * Shows an alert if the work fails after the user has left the view:
 * `await runWithAlert(row.name, () => remove(row))`. `run` of `useActionRunner` already does this,
 * so use this hook only if the error is shown next to the record, or if the action continues after
 * the component was unmounted.
 */
export function useRunWithAlertAfterLeaving() {
  const alertIfLeft = useFailureAlertAfterLeaving()
  return async <Result>(record: string, work: () => Promise<Result>): Promise<Result> => {
    try {
      return await work()
    } catch (failure) {
      alertIfLeft(`${record}: ${getErrorMessage(failure)}`, failure)
      throw failure
    }
  }
}
