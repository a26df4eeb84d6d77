import { useEffect, useState } from 'react'
import { MIN_ERROR_MS, usePanelFeedback } from './panelFeedback.ts'

interface Failure {
  actionName: string
  /** Title of the record, if the action has one. */
  title: string | undefined
  reason: string
  shownAt: number
}

const NO_FAILURES: readonly Failure[] = []

/**
 * Holds the failures of `useActionRunner`. One is removed when the user tries the same action again,
 * or runs another action after having had time to read it.
 */
export function useActionFailures() {
  const [failures, setFailures] = useState(NO_FAILURES)
  /** Lets a successful action also clear the errors of other parts of the panel. */
  const panelFeedback = usePanelFeedback()
  useEffect(() => {
    if (failures.length > 0) return panelFeedback.trackError(() => setFailures(NO_FAILURES))
  }, [panelFeedback, failures])

  return {
    message: joinFailureMessages(failures),
    getReason: (actionName: string) =>
      failures.find((failure) => failure.actionName === actionName)?.reason || null,
    /** Call this when an action starts, and the returned function if it succeeds. */
    handleActionStart(actionName: string): () => void {
      setFailures((current) => removeOldFailures(current, actionName))
      return panelFeedback.startAction()
    },
    add(actionName: string, title: string | undefined, reason: string) {
      const failure = { actionName, title, reason, shownAt: performance.now() }
      setFailures((current) => [...removeOldFailures(current, actionName), failure])
    },
    clear: () => setFailures(NO_FAILURES),
  }
}

/** Removes earlier failures of this action, and those that the user had time to read. */
function removeOldFailures(failures: readonly Failure[], actionName: string) {
  const now = performance.now()
  const remaining = failures.filter(
    (failure) => failure.actionName !== actionName && now - failure.shownAt <= MIN_ERROR_MS,
  )
  // If nothing is removed, keep the same array. A new one would register the remaining errors as
  // just shown, so they would stay longer.
  return remaining.length < failures.length ? remaining : failures
}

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
