import { useEffect, useEffectEvent, useId, useRef, useState } from 'react'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'
import { runAfterTyping } from '../page/typing.ts'
import { detectNewLineAfterRestoredText } from './detectNewLineAfterRestoredText.ts'
import { useActionRunner } from './useActionRunner.ts'
import { useForm, type Form, type FormOptions } from './useForm.ts'
import { useStableCallback } from './useStableCallback.ts'
import { useUnsavedWorkTracker } from './useUnsavedWorkTracker.ts'

/**
 * A form for adding several entries ("lines") one after the other. It has no `saving`, because its
 * fields are never disabled: the user can enter the next line while the previous one is being
 * saved.
 */
export interface QuickAddForm<Values> extends Omit<Form<Values>, 'saving'> {
  isAdding: boolean
  canAdd: boolean
  /**
   * Whether the fields are empty and submitting only resends lines that have failed. The empty
   * fields are then not an error.
   */
  onlyRetries: boolean
}

interface QuickAddFormOptions<Values> extends Omit<
  FormOptions<Values>,
  'createsRecord' | 'savesInBackground'
> {
  /**
   * Returns the initial values of the next line. For example, a new expense keeps the date of the
   * previous one.
   */
  next?: (line: Values) => Values
  /**
   * Returns the name of a line for the error message if it couldn't be added. Defaults to the text
   * of its first field.
   */
  getName?: (line: Values) => string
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
  add: (line: Values) => unknown,
  { next = () => emptyValues, getName, onSaved, ...options }: QuickAddFormOptions<Values> = {},
): QuickAddForm<Values> {
  const { keptForm, question } = options
  const getFirstFieldText = (typedLine: Values) => String(typedLine[firstField] ?? '').trim()
  const getLineName = getName ?? getFirstFieldText
  const action = useActionRunner()
  const [failedLines, setFailedLines] = useState<readonly Values[]>([])
  // Entries that couldn't be added are lost when the form unmounts, even if `keptForm` preserves
  // its other input. Track them as unsaved work, so that the user is warned first.
  const unsaved = useUnsavedWorkTracker(failedLines, question, { savesInBackground: true })
  const sendLine = useStableCallback(add)
  const lineCount = useRef(0)
  const lastRequest = useRef<Promise<unknown>>(Promise.resolve())
  /**
   * For a few seconds after a failed line was put back into its fields, text that the user types
   * there counts as a new line, because they may not have noticed the failed one. Calling this
   * function ends that period early.
   */
  const stopWatchingTyping = useRef(() => {})

  function submitLine(lineValues: Values) {
    const request = lastRequest.current.then(() => sendLine(lineValues))
    lastRequest.current = request.catch(() => {})
    void action.run(`line ${++lineCount.current}`, async () => {
      try {
        await unsaved.save(() => request, getLineName(lineValues))
      } catch (failure) {
        setFailedLines((current) => [...current, lineValues])
        // If the user has left the form, put the failed line into the form's kept input, so that
        // it's there when the form is displayed again.
        if (keptForm && !unsaved.isInView() && hasNoFields(keptForm.store.getState()))
          keptForm.store.setState(lineValues, true)
        throw failure
      }
    })
  }
  /**
   * Sends the failed lines again, then `newLines`. A failed line that the user has typed again is
   * only sent once.
   */
  function submitNewAndFailedLines(newLines: readonly Values[]) {
    stopWatchingTyping.current()
    const linesToRetry = failedLines.filter(
      (line) => !newLines.some((each) => sameJsonContent(each, line)),
    )
    setFailedLines([])
    action.clearError()
    for (const line of [...linesToRetry, ...newLines]) submitLine(line)
  }

  const { saving: _, ...form } = useForm(
    emptyValues,
    (line) => {
      submitNewAndFailedLines([line])
      return next(line)
    },
    options,
  )

  const id = useId()
  const getFirstFormField = () =>
    document.querySelector<HTMLInputElement>(`[data-qv-first-of="${id}"]`)

  const restoreFailedLine = useStableCallback(() => {
    const [line, ...otherLines] = failedLines
    if (!line || otherLines.length > 0 || form.dirty || action.busy) return
    setFailedLines([])
    form.change(line)
    stopWatchingTyping.current = detectNewLineAfterRestoredText(
      getFirstFormField(),
      String(line[firstField]),
      (newText) => {
        setFailedLines([line])
        form.discard()
        form.change({ [firstField]: newText } as Partial<Values>)
      },
    )
  })
  const handleIdle = useEffectEvent(() => {
    if (failedLines.length > 0) runAfterTyping(restoreFailedLine)
    else if (lineCount.current > 0 && !form.dirty && unsaved.isInView()) onSaved?.(form.values)
  })
  useEffect(() => {
    if (!action.busy) handleIdle()
  }, [action.busy])

  // Focus the first field only after the fields are cleared, because a field commits its value when
  // it loses the focus.
  const [submitCount, setSubmitCount] = useState(0)
  const focusFirstField = useEffectEvent(() => getFirstFormField()?.focus())
  useEffect(() => {
    if (submitCount > 0) focusFirstField()
  }, [submitCount])

  const hasText = getFirstFieldText(form.values) !== ''
  const names = failedLines.map((line) => `“${getLineName(line)}”`).join(', ')
  const failedMessage = names && `Not added yet: ${names}.`
  return {
    ...form,
    isAdding: action.busy,
    canAdd: hasText || failedLines.length > 0,
    onlyRetries: !hasText && failedLines.length > 0,
    dirty: form.dirty || failedLines.length > 0,
    error: form.error ?? ([failedMessage, action.error].filter(Boolean).join(' ') || null),
    field: (name) => ({
      ...form.field(name),
      ...(name === firstField && { 'data-qv-first-of': id }),
    }),
    async submit(event) {
      event?.preventDefault()
      if (!hasText) {
        submitNewAndFailedLines([])
        return false
      }
      const isSent = await form.submit(event)
      if (isSent) setSubmitCount((count) => count + 1)
      return isSent
    },
    discard() {
      stopWatchingTyping.current()
      setFailedLines([])
      action.clearError()
      form.discard()
    },
    confirmDiscard: (onLeave, ownQuestion) =>
      form.confirmDiscard(() => unsaved.confirmDiscard(onLeave, ownQuestion), ownQuestion),
  }
}

const hasNoFields = (values: object) => Object.keys(values).length === 0
