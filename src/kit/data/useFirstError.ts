import { useEffect, useReducer, useRef, type FormEvent } from 'react'
import { isFocusFree } from '../page/keepFocus.ts'
import { unfoldAround } from '../page/unfoldAround.ts'
import { showUnfinished } from './unfinished.ts'

const MARKED = '[aria-invalid="true"], [data-qv-field-error]'
const CONTROLS = 'input, select, textarea, button'

/**
 * Leads to the first field of a form that has an error, as soon as it is drawn:
 * `pressed(event)` when it is sent, then `show()`.
 */
export function useFirstError(onNone: () => void) {
  const form = useRef<Element | null>(null)
  const from = useRef<Element | null>(null)
  const [asked, show] = useReducer((count: number) => count + 1, 0)
  const tellNone = useRef(onNone)
  useEffect(() => {
    tellNone.current = onNone
  })
  useEffect(() => {
    if (asked === 0) return
    const marked = form.current?.querySelector(MARKED)
    if (!marked) return tellNone.current()
    const control = marked.matches(CONTROLS)
      ? marked
      : marked.closest('.qv-field, .qv-checkbox, fieldset')?.querySelector(CONTROLS)
    // Whoever has gone on elsewhere meanwhile is left alone.
    if (!isFocusFree() && document.activeElement !== from.current) return
    unfoldAround(marked)
    if (control instanceof HTMLElement) control.focus()
  }, [asked])
  return {
    /** The one that was sent last. */
    form: () => form.current?.closest('form') ?? null,
    pressed(event?: FormEvent) {
      from.current = document.activeElement
      const pressed = event?.currentTarget ?? document.activeElement
      form.current = pressed?.closest('form, dialog, .qv-panel') ?? document.body
    },
    showUnfinished: (): boolean =>
      form.current !== document.body &&
      showUnfinished(form.current?.querySelectorAll('input') ?? []),
    show,
  }
}
