import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'
import { useActionRunner } from './useActionRunner.ts'
import type { FormOptions } from './form.ts'
import { useStableCallback } from './useStableCallback.ts'
import { useUnsavedWorkTracker } from './useUnsavedWorkTracker.ts'

interface EntryQueueOptions<Values> extends Pick<FormOptions<Values>, 'keptForm' | 'question'> {
  /** Called each time the last pending request has ended, whether or not it succeeded. */
  onEnd: () => void
}

/**
 * Sends the entries of a `useQuickAddForm`, one at a time and in the order in which they were
 * submitted. Keeps those that couldn't be added, so that they can be sent again.
 */
export function useEntryQueue<Values extends object>(
  add: (entry: Values) => unknown,
  getEntryName: (entry: Values) => string,
  { keptForm, question, onEnd }: EntryQueueOptions<Values>,
) {
  const action = useActionRunner()
  const [failedEntries, setFailedEntries] = useState<readonly Values[]>([])
  // While the user looks at something else in the panel, `keptForm` preserves the text in the fields,
  // but not the failed entries. Track them as unsaved work, so that the user is warned first.
  const unsaved = useUnsavedWorkTracker(failedEntries, { question, canLeaveWhileSaving: true })
  const addFailedEntry = (entry: Values) => setFailedEntries((current) => [...current, entry])
  const removeFailedEntries = () => setFailedEntries([])

  const sendEntry = useStableCallback(add)
  const submittedCount = useRef(0)
  const lastRequest = useRef<Promise<unknown>>(Promise.resolve())

  const handleEnd = useEffectEvent(onEnd)
  useEffect(() => {
    // This also runs on mount, when nothing has been submitted yet.
    const hasSubmittedEntries = submittedCount.current > 0
    if (hasSubmittedEntries && !action.busy) handleEnd()
  }, [action.busy])

  /**
   * Sends the failed entries again, then `newEntries`. A failed entry that the user has typed again
   * is only sent once.
   */
  function submitNewAndFailedEntries(newEntries: readonly Values[]) {
    const entriesToRetry = failedEntries.filter(
      (failed) => !newEntries.some((entry) => sameJsonContent(entry, failed)),
    )
    clearFailedEntriesAndError()
    for (const entry of [...entriesToRetry, ...newEntries]) submitEntry(entry)
  }

  function submitEntry(entry: Values) {
    // Each entry needs an action name of its own, because `run` ignores a name that is still running.
    submittedCount.current++
    void action.run(`entry ${submittedCount.current}`, async () => {
      try {
        // If the user has left when the request fails, an alert quotes the entry's name.
        await unsaved.trackSave(() => sendAfterEarlierEntries(entry), getEntryName(entry))
      } catch (failure) {
        addFailedEntry(entry)
        // `failedEntries` is lost if the user has left the form.
        if (!unsaved.isFormOpen()) keepEntryForNextVisit(entry)
        throw failure
      }
    })
  }

  /** Sends the entry once all earlier requests have ended, whether or not they succeeded. */
  function sendAfterEarlierEntries(entry: Values): Promise<unknown> {
    const request = lastRequest.current.then(() => sendEntry(entry))
    lastRequest.current = request.catch(() => {})
    return request
  }

  /** Puts the entry into the fields that `keptForm` preserves, unless they contain other input. */
  function keepEntryForNextVisit(entry: Values) {
    if (!keptForm) return
    const hasOtherInput = Object.keys(keptForm.store.getState()).length > 0
    if (!hasOtherInput) keptForm.store.setState(entry, true)
  }

  function clearFailedEntriesAndError() {
    removeFailedEntries()
    action.clearError()
  }

  return {
    isSending: action.busy,
    error: describeFailedEntries(failedEntries.map(getEntryName), action.error),
    failedEntries,
    addFailedEntry,
    /** Keeps the error that says why they couldn't be added. */
    removeFailedEntries,
    clearFailedEntriesAndError,
    submitNewAndFailedEntries,
    isFormOpen: unsaved.isFormOpen,
    confirmDiscard: unsaved.confirmDiscard,
  }
}

/** Names the failed entries and says why they couldn't be added. */
function describeFailedEntries(names: readonly string[], reason: string | null): string | null {
  const quotedNames = names.map((name) => `“${name}”`).join(', ')
  const message = quotedNames && `Not added yet: ${quotedNames}.`
  return [message, reason].filter(Boolean).join(' ') || null
}
