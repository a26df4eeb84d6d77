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
  ...work: [work: Work] | [record: string | undefined, work: Work]
) => Promise<boolean>

export interface Action {
  /**
   * Runs the work and returns whether it succeeded. Calls with the same name are ignored while it
   * is running, so a double click doesn't send two requests. `record` is named in the error above a
   * list, and in the alert for users who have left the view.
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
  name: string
  record: string | undefined
  reason: string
  shownAt: number
}

/**
 * Runs the user's actions in one part of a panel and holds their errors. If someone else has
 * deleted or changed the record, the lists on screen reload before the error appears.
 */
export function useActionRunner(onRecordNotFound: () => unknown = reloadShownLists): Action {
  const running = useRef<readonly string[]>([])
  const [busy, setBusy] = useState<readonly string[]>([])
  const [failed, setFailed] = useState(NO_FAILURES)
  const feedback = usePanelFeedback()
  const alertIfLeft = useFailureAlertAfterLeaving()
  useEffect(
    () => (failed.length > 0 ? feedback.trackError(() => setFailed(NO_FAILURES)) : undefined),
    [feedback, failed],
  )

  const setRunningActions = (names: readonly string[]) => {
    running.current = names
    setBusy(names)
  }

  const runAlways: Run = async (name, ...args) => {
    const [record, work] = args.length === 1 ? [undefined, ...args] : args
    setRunningActions([...running.current, name])
    const isRecentFailureOfOtherAction = ({ name: other, shownAt }: Failure) =>
      other !== name && performance.now() - shownAt <= MIN_ERROR_MS
    // If no error is removed, keep the same array. A new one would run the effect above again, which
    // registers the errors as just shown, so they would stay longer.
    setFailed((current) =>
      current.every(isRecentFailureOfOtherAction)
        ? current
        : current.filter(isRecentFailureOfOtherAction),
    )
    const clearEarlierErrors = feedback.startAction()
    try {
      await work()
      clearEarlierErrors()
      return true
    } catch (failure) {
      const reason = getErrorMessage(failure)
      if (record && !isAbortedRequest(failure)) alertIfLeft(`${record}: ${reason}`, failure)
      await reloadAfterNotFoundOrConflict(failure, onRecordNotFound)
      const latest = { name, record, reason, shownAt: performance.now() }
      if (!isAbortedRequest(failure))
        setFailed((current) => [...current.filter(isRecentFailureOfOtherAction), latest])
      return false
    } finally {
      setRunningActions(running.current.toSpliced(running.current.indexOf(name), 1))
    }
  }

  return {
    run: async (name, ...work) => !running.current.includes(name) && runAlways(name, ...work),
    runAlways,
    busy: busy.length > 0,
    running: busy,
    isBusy: (name) => busy.includes(name),
    error: joinFailureMessages(failed),
    getError: (name) => failed.find((failure) => failure.name === name)?.reason || null,
    clearError: () => setFailed(NO_FAILURES),
  }
}

const NO_FAILURES: readonly Failure[] = []

/**
 * Combines the errors of several actions into one text. Records with the same error are listed
 * together: “Nails, Slate: The van is on the road.”
 */
function joinFailureMessages(failures: readonly Failure[]): string | null {
  const reasons = new Set(failures.map(({ reason }) => reason))
  const sentences = Array.from(reasons, (reason) => {
    const records = failures.flatMap((each) => (each.reason === reason && each.record) || [])
    return [[...new Set(records)].join(', '), reason].filter(Boolean).join(': ')
  })
  return sentences.join(' ') || null
}

export const isAbortedRequest = (failure: unknown) =>
  failure instanceof RequestError && failure.kind === 'aborted'
