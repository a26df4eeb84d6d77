import { useRef, useState } from 'react'
import { RequestError } from '../../lib/http.ts'
import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import { reloadAfterNotFoundOrConflict, reloadShownLists } from './shownLists.ts'
import { useActionFailures } from './useActionFailures.ts'
import { useFailureAlertAfterLeaving } from './useFailureAlertAfterLeaving.ts'

type Work = () => unknown

/**
 * Runs an action under a name: `run('save', save)`. The title of the record can be added for error
 * messages: `run('delete 12', title, remove)`.
 */
type Run = (
  name: string,
  ...titleAndWork: [work: Work] | [title: string | undefined, work: Work]
) => Promise<boolean>

export interface Action {
  /**
   * Runs the work and returns whether it succeeded. Calls with the same name are ignored while it
   * is running, so a double click doesn't send two requests. The title is added to the error above
   * a list, and to the alert for users who have left the view.
   */
  run: Run
  /**
   * Like `run`, but also starts if an action with the same name is still running, for example if
   * the user changes a setting again while it is being saved.
   */
  runAlways: Run
  /** Whether any action is running. */
  busy: boolean
  /** Names of the running actions. */
  running: readonly string[]
  isBusy: (name: string) => boolean
  /**
   * Message about the last failed action, or about several that failed in quick succession. It is
   * cleared by a new attempt or, once the user had time to read it, by another successful action in
   * the panel.
   */
  error: string | null
  /**
   * The error of one action, to be shown next to its record. It doesn't include the record's title.
   */
  getError: (name: string) => string | null
  clearError: () => void
}

/**
 * Runs the user's actions in one part of a panel and holds their errors. If someone else has
 * deleted or changed the record, the lists on screen reload before the error appears.
 */
export function useActionRunner(onRecordNotFound: () => unknown = reloadShownLists): Action {
  const [runningNames, setRunningNames] = useState<readonly string[]>([])
  /** Like `runningNames`, but already up to date before the next render. */
  const latestRunningNames = useRef(runningNames)
  const updateRunningNames = (names: readonly string[]) => {
    latestRunningNames.current = names
    setRunningNames(names)
  }
  const alertIfLeft = useFailureAlertAfterLeaving()
  const failures = useActionFailures()

  const runAlways: Run = async (name, ...titleAndWork) => {
    const [title, work] = titleAndWork.length === 2 ? titleAndWork : [undefined, titleAndWork[0]]
    updateRunningNames([...latestRunningNames.current, name])
    const clearEarlierErrors = failures.handleActionStart(name)
    try {
      await work()
      clearEarlierErrors()
      return true
    } catch (failure) {
      const reason = getErrorMessage(failure)
      const wasAborted = isAbortedRequest(failure)
      if (title && !wasAborted) alertIfLeft(`${title}: ${reason}`, failure)
      await reloadAfterNotFoundOrConflict(failure, onRecordNotFound)
      if (!wasAborted) failures.add(name, title, reason)
      return false
    } finally {
      const names = latestRunningNames.current
      updateRunningNames(names.toSpliced(names.indexOf(name), 1))
    }
  }

  return {
    run: async (name, ...titleAndWork) => {
      const isAlreadyRunning = latestRunningNames.current.includes(name)
      return !isAlreadyRunning && runAlways(name, ...titleAndWork)
    },
    runAlways,
    busy: runningNames.length > 0,
    running: runningNames,
    isBusy: (name) => runningNames.includes(name),
    error: failures.message,
    getError: failures.getReason,
    clearError: failures.clear,
  }
}

export const isAbortedRequest = (failure: unknown) =>
  failure instanceof RequestError && failure.kind === 'aborted'
