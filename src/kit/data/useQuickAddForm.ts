import { useEffect, useEffectEvent, useId, useRef, useState } from 'react'
import { runAfterTyping } from '../page/typing.ts'
import { detectNewEntryAfterRestoredText } from './detectNewEntryAfterRestoredText.ts'
import { useEntryQueue } from './useEntryQueue.ts'
import { useForm, type Form, type FormOptions } from './useForm.ts'
import { useStableCallback } from './useStableCallback.ts'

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
  'createsRecord' | 'savesInBackground'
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
 * previous ones are sent, one at a time.
 *
 * If an entry can't be added, its values are put back into the fields. If the user is already
 * typing the next entry, an error names the failed one instead, and the next submit sends it again.
 * `onSaved` runs when all entries are saved.
 */
export function useQuickAddForm<Values extends object>(
  emptyValues: Values,
  firstField: keyof Values & string,
  add: (entry: Values) => unknown,
  { next = () => emptyValues, getName, onSaved, ...options }: QuickAddFormOptions<Values> = {},
): QuickAddForm<Values> {
  const getFirstFieldText = (entry: Values) => String(entry[firstField] ?? '').trim()
  const queue = useEntryQueue(add, getName ?? getFirstFieldText, options)
  const { failedEntries, setFailedEntries } = queue
  /**
   * For a few seconds after a failed entry was put back into its fields, text that the user types
   * there counts as a new entry, because they may not have noticed the failed one. Calling this
   * function ends that period early.
   */
  const stopWatchingTyping = useRef(() => {})

  function submitNewAndFailedEntries(newEntries: readonly Values[]) {
    stopWatchingTyping.current()
    queue.submitNewAndFailedEntries(newEntries)
  }

  const { saving: _, ...form } = useForm(
    emptyValues,
    (entry) => {
      submitNewAndFailedEntries([entry])
      return next(entry)
    },
    options,
  )

  const id = useId()
  const getFirstFormField = () =>
    document.querySelector<HTMLInputElement>(`[data-qv-first-of="${id}"]`)

  const restoreFailedEntry = useStableCallback(() => {
    const [entry, ...otherEntries] = failedEntries
    // The fields have room for one entry. Several failed ones wait for the next submit.
    if (!entry || otherEntries.length > 0) return
    if (form.dirty || queue.isSending) return
    setFailedEntries([])
    form.change(entry)
    stopWatchingTyping.current = detectNewEntryAfterRestoredText(
      getFirstFormField(),
      String(entry[firstField]),
      (newText) => {
        setFailedEntries([entry])
        form.discard()
        form.change({ [firstField]: newText } as Partial<Values>)
      },
    )
  })
  const handleIdle = useEffectEvent(() => {
    if (failedEntries.length > 0) runAfterTyping(restoreFailedEntry)
    else if (queue.hasSubmittedEntries() && !form.dirty && queue.isInView()) onSaved?.(form.values)
  })
  useEffect(() => {
    if (!queue.isSending) handleIdle()
  }, [queue.isSending])

  // Focus the first field only after the fields are cleared, because a field commits its value when
  // it loses the focus.
  const [submitCount, setSubmitCount] = useState(0)
  const focusFirstField = useEffectEvent(() => getFirstFormField()?.focus())
  useEffect(() => {
    if (submitCount > 0) focusFirstField()
  }, [submitCount])

  const hasText = getFirstFieldText(form.values) !== ''
  return {
    ...form,
    isAdding: queue.isSending,
    canAdd: hasText || failedEntries.length > 0,
    onlyRetries: !hasText && failedEntries.length > 0,
    dirty: form.dirty || failedEntries.length > 0,
    error: form.error ?? queue.error,
    field: (name) => ({
      ...form.field(name),
      ...(name === firstField && { 'data-qv-first-of': id }),
    }),
    async submit(event) {
      event?.preventDefault()
      if (!hasText) {
        submitNewAndFailedEntries([])
        return false
      }
      const isSent = await form.submit(event)
      if (isSent) setSubmitCount((count) => count + 1)
      return isSent
    },
    discard() {
      stopWatchingTyping.current()
      queue.discardFailedEntries()
      form.discard()
    },
    confirmDiscard: (onLeave, ownQuestion) =>
      form.confirmDiscard(() => queue.confirmDiscard(onLeave, ownQuestion), ownQuestion),
  }
}
