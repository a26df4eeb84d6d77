import { useEffect, useReducer, useRef, type FormEvent } from 'react'
import { isFocusLostOrOnFallback } from '../page/fallbackFocus.ts'
import { expandAncestorDetails } from '../page/expandAncestorDetails.ts'
import { showIncompleteFieldError } from './showIncompleteFieldError.ts'

const MARKED = '[aria-invalid="true"], [data-qv-field-error]'
const CONTROLS = 'input, select, textarea, button'

/**
 * Moves the focus to the first field with an error, once the error is rendered. Call
 * `rememberSubmittedForm(event)` on submit, then `focusAfterRender()` if there are errors.
 * `onNotFound` is called if no field shows an error. Omit it if the form also shows errors elsewhere.
 */
export function useFocusFirstError(onNotFound: () => void = () => {}) {
  /** The submitted form. Without a form element, this is the dialog, the panel or the page. */
  const submittedArea = useRef<Element | null>(null)
  const focusedBefore = useRef<Element | null>(null)
  const [requests, focusAfterRender] = useReducer((count: number) => count + 1, 0)
  const latestOnNotFound = useRef(onNotFound)
  useEffect(() => {
    latestOnNotFound.current = onNotFound
  })
  useEffect(() => {
    if (requests === 0) return
    const marked = submittedArea.current?.querySelector(MARKED)
    if (!marked) return latestOnNotFound.current()
    const hasUserMovedFocus =
      !isFocusLostOrOnFallback() && document.activeElement !== focusedBefore.current
    if (hasUserMovedFocus) return
    const control = findControlOfMarkedElement(marked)
    expandAncestorDetails(marked)
    if (control instanceof HTMLElement) control.focus()
  }, [requests])
  return {
    /** The form that was submitted last. */
    form: () => submittedArea.current?.closest('form') ?? null,
    rememberSubmittedForm(event?: FormEvent) {
      focusedBefore.current = document.activeElement
      const submitter = event?.currentTarget ?? document.activeElement
      submittedArea.current = submitter?.closest('form, dialog, .qv-panel') ?? document.body
    },
    /**
     * Shows the browser's message at the first incomplete field, such as half a date. Returns whether
     * there is one. Skips the page, because its fields may belong to other forms.
     */
    reportIncompleteField: (): boolean =>
      submittedArea.current !== document.body &&
      showIncompleteFieldError(submittedArea.current?.querySelectorAll('input') ?? []),
    focusAfterRender,
  }
}

const findControlOfMarkedElement = (marked: Element) =>
  marked.matches(CONTROLS)
    ? marked
    : marked.closest('.qv-field, .qv-checkbox, fieldset')?.querySelector(CONTROLS)
