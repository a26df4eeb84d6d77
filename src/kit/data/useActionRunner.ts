import { useEffect, useRef, useState } from 'react'
import { RequestError } from '../../lib/http.ts'
import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import { MIN_ERROR_MS, usePanelFeedback } from './panelFeedback.ts'
import { reloadAfterNotFoundOrConflict, reloadShownLists } from './shownLists.ts'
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

interface Failure {
  /** Name of the action. */
  name: string
  /** Title of the record, if the action has one. */
  title: string | undefined
  reason: string
  shownAt: number
}

/**
 * Runs the user's actions in one part of a panel and holds their errors. If someone else has
 * deleted or changed the record, the lists on screen reload before the error appears.
 */
export function useActionRunner(onRecordNotFound: () => unknown = reloadShownLists): Action {
  const [runningNames, setRunningNames] = useState<readonly string[]>([])
  /** Like `runningNames`, but already up to date before the next render. */
  const latestRunningNames = useRef(runningNames)
  const [failures, setFailures] = useState(NO_FAILURES)
  const alertIfLeft = useFailureAlertAfterLeaving()
  /** Lets a successful action also clear the errors of other parts of the panel. */
  const panelFeedback = usePanelFeedback()
  useEffect(() => {
    if (failures.length > 0) return panelFeedback.trackError(() => setFailures(NO_FAILURES))
  }, [panelFeedback, failures])

  const updateRunningNames = (names: readonly string[]) => {
    latestRunningNames.current = names
    setRunningNames(names)
  }

  const runAlways: Run = async (name, ...titleAndWork) => {
    const [title, work] = titleAndWork.length === 2 ? titleAndWork : [undefined, titleAndWork[0]]
    updateRunningNames([...latestRunningNames.current, name])
    setFailures((current) => removeOldFailures(current, name))
    const clearEarlierErrors = panelFeedback.startAction()
    try {
      await work()
      clearEarlierErrors()
      return true
    } catch (failure) {
      const reason = getErrorMessage(failure)
      const wasAborted = isAbortedRequest(failure)
      if (title && !wasAborted) alertIfLeft(`${title}: ${reason}`, failure)
      await reloadAfterNotFoundOrConflict(failure, onRecordNotFound)
      if (!wasAborted) addFailure({ name, title, reason, shownAt: performance.now() })
      return false
    } finally {
      const names = latestRunningNames.current
      updateRunningNames(names.toSpliced(names.indexOf(name), 1))
    }
  }

  /** Adds a failure to `error`, in place of an earlier one of the same action. */
  const addFailure = (failure: Failure) =>
    setFailures((current) => [...removeOldFailures(current, failure.name), failure])

  return {
    run: async (name, ...titleAndWork) => {
      const isAlreadyRunning = latestRunningNames.current.includes(name)
      return !isAlreadyRunning && runAlways(name, ...titleAndWork)
    },
    runAlways,
    busy: runningNames.length > 0,
    running: runningNames,
    isBusy: (name) => runningNames.includes(name),
    error: joinFailureMessages(failures),
    getError: (name) => failures.find((failure) => failure.name === name)?.reason || null,
    clearError: () => setFailures(NO_FAILURES),
  }
}

/** Removes earlier failures of this action, and those that the user had time to read. */
function removeOldFailures(failures: readonly Failure[], actionName: string) {
  const now = performance.now()
  const remaining = failures.filter(
    (failure) => failure.name !== actionName && now - failure.shownAt <= MIN_ERROR_MS,
  )
  // If nothing is removed, keep the same array. A new one would register the remaining errors as
  // just shown, so they would stay longer.
  return remaining.length < failures.length ? remaining : failures
}

const NO_FAILURES: readonly Failure[] = []

/**
 * Combines the errors of several actions into one text. Records with the same error are listed
 * together: “Nails, Slate: The van is on the road.”
 */
function joinFailureMessages(failures: readonly Failure[]): string | null {
  const reasons = new Set(failures.map(({ reason }) => reason))
  const sentences = Array.from(reasons, (reason) => {
    const titles = failures.flatMap((each) => (each.reason === reason && each.title) || [])
    return [[...new Set(titles)].join(', '), reason].filter(Boolean).join(': ')
  })
  return sentences.join(' ') || null
}

export const isAbortedRequest = (failure: unknown) =>
  failure instanceof RequestError && failure.kind === 'aborted'
