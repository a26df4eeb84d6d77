import { useId } from 'react'
import { runAfterTyping } from '../page/typing.ts'
import { useEntryQueue } from './useEntryQueue.ts'
import type { Form, FormOptions } from './form.ts'
import { useForm } from './useForm.ts'
import { useRestoreFailedEntry } from './useRestoreFailedEntry.ts'
import { useRunAfterRender } from './useRunAfterRender.ts'

/**
 * A form for adding several entries one after the other. It has no `saving`, because its fields are
 * never disabled: the user can type the next entry while the previous one is being saved.
 */
export interface QuickAddForm<Values> extends Omit<Form<Values>, 'saving'> {
  isAdding: boolean
  canAdd: boolean
  /**
   * Whether the fields are empty and submitting only resends entries that have failed. The empty
   * fields are then not an error.
   */
  onlyRetries: boolean
}

interface QuickAddFormOptions<Values> extends Omit<
  FormOptions<Values>,
  'createsRecord' | 'canLeaveWhileSaving'
> {
  /**
   * Returns the initial values of the next entry. For example, a new expense keeps the date of the
   * previous one.
   */
  next?: (entry: Values) => Values
  /**
   * Returns the name of an entry for the error message if it couldn't be added. Defaults to the
   * text of its first field.
   */
  getName?: (entry: Values) => string
}

/**
 * Returns a form for adding several entries quickly:
 * `useQuickAddForm({ title: '' }, 'title', addTask)`, with an `AddFormSubmitButton`. After Enter,
 * the focus returns to the `firstField` field, so the user can type the next entry while the
 * previous ones are sent:
 *
 * 1. Submitting the form adds the entry to `queue` and clears the fields.
 * 2. `queue` sends the entries one at a time, and keeps those that couldn't be added.
 * 3. Once the last request has ended, `handleQueueEnd` calls `onSaved` if all entries are saved.
 *    Otherwise, it puts a failed entry back into the fields. If the user is already typing the next
 *    one, an error names the failed entry instead, and the next submit sends it again.
 */
export function useQuickAddForm<Values extends object>(
  emptyValues: Values,
  firstField: keyof Values & string,
  add: (entry: Values) => unknown,
  { next = () => emptyValues, getName, onSaved, ...options }: QuickAddFormOptions<Values> = {},
): QuickAddForm<Values> {
  const getFirstFieldText = (entry: Values) => String(entry[firstField] ?? '').trim()
  const queue = useEntryQueue(add, getName ?? getFirstFieldText, {
    ...options,
    onEnd: handleQueueEnd,
  })
  const hasFailedEntries = queue.failedEntries.length > 0

  // For `useForm`, an entry is saved as soon as it's in the queue. The fields are then cleared for
  // the next one.
  const addToQueueAndGetNextEntry = (entry: Values) => {
    sendEntries([entry])
    return next(entry)
  }
  const { saving: _, ...form } = useForm(
    emptyValues,
    addToQueueAndGetNextEntry,
    // These don't include `onSaved`, because `useForm` would call it before the entry is really saved.
    options,
  )

  const firstFieldElement = useFieldElement()
  const { restoreFailedEntry, stopDetectingNewEntry } = useRestoreFailedEntry({
    form,
    queue,
    firstField,
    getFirstFieldElement: firstFieldElement.find,
  })

  /** Sends the failed entries again, then the new ones. */
  function sendEntries(newEntries: readonly Values[]) {
    stopDetectingNewEntry()
    queue.submitNewAndFailedEntries(newEntries)
  }

  function handleQueueEnd(): void {
    if (hasFailedEntries) return runAfterTyping(restoreFailedEntry)
    const isTypingNextEntry = form.dirty
    if (!isTypingNextEntry && queue.isFormOpen()) onSaved?.(form.values)
  }

  const hasText = getFirstFieldText(form.values) !== ''
  return {
    ...form,
    isAdding: queue.isSending,
    canAdd: hasText || hasFailedEntries,
    onlyRetries: !hasText && hasFailedEntries,
    dirty: form.dirty || hasFailedEntries,
    error: form.error ?? queue.error,
    field: (name) => ({
      ...form.field(name),
      ...(name === firstField && firstFieldElement.attributes),
    }),
    async submit(event) {
      event?.preventDefault()
      if (!hasText) {
        // Only send the failed entries again.
        sendEntries([])
        return false
      }
      const isInQueue = await form.submit(event)
      // Wait until the fields are cleared, because a field commits its value when it loses the focus.
      if (isInQueue) firstFieldElement.focusAfterRender()
      return isInQueue
    },
    discard() {
      stopDetectingNewEntry()
      queue.clearFailedEntriesAndError()
      form.discard()
    },
    // Asks about the text in the fields first, and then about the failed entries.
    confirmDiscard: (onLeave, ownQuestion) =>
      form.confirmDiscard(() => queue.confirmDiscard(onLeave, ownQuestion), ownQuestion),
  }
}

/** Returns attributes for a field, and functions that find and focus the element with them. */
function useFieldElement() {
  const id = useId()
  const find = () => document.querySelector<HTMLInputElement>(`[data-qv-first-of="${id}"]`)
  return {
    attributes: { 'data-qv-first-of': id },
    find,
    focusAfterRender: useRunAfterRender(() => find()?.focus()),
  }
}
