import { useEffect, useEffectEvent, useId, useRef, useState } from 'react'
import { isShortcut } from '../../lib/keys.ts'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'
import { afterTyping, UNSEEN_MS } from '../page/typing.ts'
import { useAction } from './useAction.ts'
import { useForm, type Form, type FormOptions } from './useForm.ts'
import { useStableCallback } from './useStableCallback.ts'
import { useUnsaved } from './useUnsaved.ts'

/** Its fields are free again at the press: there is no `saving` by which they could be locked. */
export interface LineForm<Values> extends Omit<Form<Values>, 'saving'> {
  /** Lines are on their way. */
  isAdding: boolean
  /** There is something that a press would add. */
  canAdd: boolean
  /** It would add only lines that have failed: the empty fields are nothing to complain about. */
  onlyRetries: boolean
}

interface LineFormOptions<Values> extends Omit<FormOptions<Values>, 'adds' | 'savesInBackground'> {
  /** What the next line begins with, where that depends on the one before: an expense keeps its date. */
  next?: (line: Values) => Values
  /** What a line is called that couldn't be added, where its first field says too little. */
  nameOf?: (line: Values) => string
}

/**
 * Line after line, as fast as somebody types: `useLineForm({ title: '' }, 'title', addTask)`, with an
 * `AddButton`. Enter leads back to the `first` field, and the lines go out one after the other. One that
 * fails comes back into the fields. If something stands there by then it waits, is named, and goes out
 * before the next one. `onSaved` closes the form once all are in and nothing is typed.
 */
export function useLineForm<Values extends object>(
  blank: Values,
  first: keyof Values & string,
  add: (line: Values) => unknown,
  { next = () => blank, nameOf, onSaved, ...options }: LineFormOptions<Values> = {},
): LineForm<Values> {
  const { kept, question } = options
  const textOf = (line: Values) => String(line[first] ?? '').trim()
  const action = useAction()
  const [failed, setFailed] = useState<readonly Values[]>([])
  // Lines that have failed go with the form, also where what is typed in it stays.
  const unsaved = useUnsaved(failed, question, { savesInBackground: true })
  const addNow = useStableCallback(add)
  const count = useRef(0)
  const last = useRef<Promise<unknown>>(Promise.resolve())
  /** Ends the time in which whoever types on doesn't go on with a line that is back. */
  const endUnseen = useRef(() => {})

  function send(line: Values) {
    const turn = last.current.then(() => addNow(line))
    last.current = turn.catch(() => {})
    void action.run(`line ${++count.current}`, async () => {
      try {
        await unsaved.save(() => turn, (nameOf ?? textOf)(line))
      } catch (failure) {
        setFailed((known) => [...known, line])
        // Where the form is out of sight, its words wait for it.
        if (kept && !unsaved.isInView() && isEmpty(kept.store.getState()))
          kept.store.setState(line, true)
        throw failure
      }
    })
  }
  /** Typed once more, a line that has failed is the same one. */
  function sendAll(typed: readonly Values[]) {
    endUnseen.current()
    const others = failed.filter((line) => !typed.some((each) => sameJsonContent(each, line)))
    setFailed([])
    action.clearError()
    for (const line of [...others, ...typed]) send(line)
  }

  const { saving: _, ...form } = useForm(
    blank,
    (line) => {
      sendAll([line])
      return next(line)
    },
    options,
  )

  const id = useId()
  const firstField = () => document.querySelector<HTMLInputElement>(`[data-qv-first-of="${id}"]`)

  const takeBack = useStableCallback(() => {
    const [line, ...others] = failed
    if (!line || others.length > 0 || form.dirty || action.busy) return
    setFailed([])
    form.change(line)
    endUnseen.current = whenTypedOn(firstField(), String(line[first]), (typed) => {
      setFailed([line])
      form.discard()
      form.change({ [first]: typed } as Partial<Values>)
    })
  })
  const settle = useEffectEvent(() => {
    if (failed.length > 0) afterTyping(takeBack)
    else if (count.current > 0 && !form.dirty && unsaved.isInView()) onSaved?.(form.values)
  })
  useEffect(() => {
    if (!action.busy) settle()
  }, [action.busy])

  // Once the old values are gone: a field that is left settles what stands in it.
  const [presses, setPresses] = useState(0)
  const goToFirst = useEffectEvent(() => firstField()?.focus())
  useEffect(() => {
    if (presses > 0) goToFirst()
  }, [presses])

  const hasText = textOf(form.values) !== ''
  const names = failed.map((line) => `“${(nameOf ?? textOf)(line)}”`).join(', ')
  const waiting = names && `Not added yet: ${names}.`
  return {
    ...form,
    isAdding: action.busy,
    canAdd: hasText || failed.length > 0,
    onlyRetries: !hasText && failed.length > 0,
    dirty: form.dirty || failed.length > 0,
    error: form.error ?? ([waiting, action.error].filter(Boolean).join(' ') || null),
    field: (name) => ({
      ...form.field(name),
      ...(name === first && { 'data-qv-first-of': id }),
    }),
    async submit(event) {
      event?.preventDefault()
      if (!hasText) {
        sendAll([])
        return false
      }
      const isSent = await form.submit(event)
      if (isSent) setPresses((known) => known + 1)
      return isSent
    },
    discard() {
      endUnseen.current()
      setFailed([])
      action.clearError()
      form.discard()
    },
    confirmDiscard: (go, own) => form.confirmDiscard(() => unsaved.confirmDiscard(go, own), own),
  }
}

/**
 * The first letters that follow a text at once begin another one, also those that are pasted, spoken or composed
 * by a keyboard. A blank goes on with it.
 */
function whenTypedOn(field: HTMLInputElement | null, text: string, begin: (typed: string) => void) {
  const watch = new AbortController()
  const { signal } = watch
  const end = () => watch.abort()
  const timer = setTimeout(end, UNSEEN_MS)
  const look = (event: Event) => {
    if (!field || event.target !== field) return
    clearTimeout(timer)
    // The keyboard would write the word twice.
    if (event instanceof InputEvent && event.isComposing) return
    end()
    const typed = field.value.startsWith(text) ? field.value.slice(text.length) : ''
    if (/^\S/.test(typed)) begin(typed)
  }
  const press = (event: KeyboardEvent) => {
    if (event.key === 'Shift' || event.key === 'AltGraph' || isShortcut(event)) return
    end()
    if (/^[^ ]$/.test(event.key)) begin('')
  }
  // Behind the form, which takes the letters first.
  window.addEventListener('input', look, { signal })
  window.addEventListener('compositionend', look, { signal })
  field?.addEventListener('keydown', press, { signal })
  field?.addEventListener('pointerdown', end, { signal })
  return end
}

const isEmpty = (typed: object) => Object.keys(typed).length === 0
