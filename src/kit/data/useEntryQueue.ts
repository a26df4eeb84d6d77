import { useRef, useState } from 'react'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'
import { useActionRunner } from './useActionRunner.ts'
import type { FormOptions } from './useForm.ts'
import { useStableCallback } from './useStableCallback.ts'
import { useUnsavedWorkTracker } from './useUnsavedWorkTracker.ts'

/**
 * Sends the entries of a `useQuickAddForm`, one at a time and in the order in which they were
 * submitted. Keeps those that couldn't be added, so that they can be sent again.
 */
export function useEntryQueue<Values extends object>(
  add: (entry: Values) => unknown,
  getEntryName: (entry: Values) => string,
  { keptForm, question }: Pick<FormOptions<Values>, 'keptForm' | 'question'>,
) {
  const action = useActionRunner()
  const [failedEntries, setFailedEntries] = useState<readonly Values[]>([])
  // Entries that couldn't be added are lost when the form unmounts, even if `keptForm` preserves
  // its other input. Track them as unsaved work, so that the user is warned first.
  const unsaved = useUnsavedWorkTracker(failedEntries, question, { savesInBackground: true })
  const addEntry = useStableCallback(add)
  const submittedCount = useRef(0)
  const lastRequest = useRef<Promise<unknown>>(Promise.resolve())

  function submitEntry(entry: Values) {
    const request = lastRequest.current.then(() => addEntry(entry))
    lastRequest.current = request.catch(() => {})
    void action.run(`entry ${++submittedCount.current}`, async () => {
      try {
        await unsaved.save(() => request, getEntryName(entry))
      } catch (failure) {
        setFailedEntries((current) => [...current, entry])
        // If the user has left the form, put the failed entry into the form's kept input, so that
        // it's there when the form is displayed again.
        if (keptForm && !unsaved.isInView() && hasNoFields(keptForm.store.getState()))
          keptForm.store.setState(entry, true)
        throw failure
      }
    })
  }

  function discardFailedEntries() {
    setFailedEntries([])
    action.clearError()
  }

  const names = failedEntries.map((entry) => `“${getEntryName(entry)}”`).join(', ')
  const failedMessage = names && `Not added yet: ${names}.`
  return {
    isSending: action.busy,
    /** Names the failed entries and says why they couldn't be added. */
    error: [failedMessage, action.error].filter(Boolean).join(' ') || null,
    failedEntries,
    setFailedEntries,
    discardFailedEntries,
    /**
     * Sends the failed entries again, then `newEntries`. A failed entry that the user has typed
     * again is only sent once.
     */
    submitNewAndFailedEntries(newEntries: readonly Values[]) {
      const entriesToRetry = failedEntries.filter(
        (failed) => !newEntries.some((entry) => sameJsonContent(entry, failed)),
      )
      discardFailedEntries()
      for (const entry of [...entriesToRetry, ...newEntries]) submitEntry(entry)
    },
    hasSubmittedEntries: () => submittedCount.current > 0,
    isInView: unsaved.isInView,
    confirmDiscard: unsaved.confirmDiscard,
  }
}

const hasNoFields = (values: object) => Object.keys(values).length === 0
