import { useRef } from 'react'
import { detectNewEntryAfterRestoredText } from './detectNewEntryAfterRestoredText.ts'
import type { useEntryQueue } from './useEntryQueue.ts'
import type { Form } from './form.ts'
import { useStableCallback } from './useStableCallback.ts'

interface RestoreOptions<Values extends object> {
  form: Pick<Form<Values>, 'dirty' | 'change' | 'discard'>
  queue: ReturnType<typeof useEntryQueue<Values>>
  firstField: keyof Values & string
  getFirstFormField: () => HTMLInputElement | null
}

/**
 * Puts a failed entry back into the empty fields of its form, so that the user can correct it or
 * send it again. For a few seconds, text that the user types there counts as a new entry, because
 * they may not have noticed the failed one.
 */
export function useRestoreFailedEntry<Values extends object>({
  form,
  queue,
  firstField,
  getFirstFormField,
}: RestoreOptions<Values>) {
  const stopDetection = useRef(() => {})

  /** Takes the failed entry out of the fields again, and only keeps the new text there. */
  function moveEntryBackToQueue(entry: Values, newText: string) {
    queue.setFailedEntries([entry])
    form.discard()
    form.change({ [firstField]: newText } as Partial<Values>)
  }

  return {
    restoreFailedEntry: useStableCallback(() => {
      const [entry, ...otherEntries] = queue.failedEntries
      // The fields have room for one entry. Several failed ones wait for the next submit.
      if (!entry || otherEntries.length > 0) return
      if (form.dirty || queue.isSending) return
      queue.setFailedEntries([])
      form.change(entry)
      stopDetection.current = detectNewEntryAfterRestoredText(
        getFirstFormField(),
        String(entry[firstField]),
        (newText) => moveEntryBackToQueue(entry, newText),
      )
    }),
    /**
     * Call this when the fields are submitted or cleared. Text that is typed later isn't compared
     * with the restored entry anymore.
     */
    stopDetectingNewEntry: () => stopDetection.current(),
  }
}
