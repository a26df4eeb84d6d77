import type { KeyboardEvent } from 'react'

export const FIELDS = 'input:not([type="hidden"]), select, textarea'
const FOCUSABLE = `${FIELDS}, a[href], button, summary, iframe, [tabindex], [contenteditable="true"]`

/**
 * Focuses the element that the user probably wants to use first: the one marked
 * `data-qv-focus-first`, a field, another control of the content, and only then the close button.
 */
export function focusFirstControl(container: HTMLElement, shouldPreferField = true): void {
  const controls = getFocusableControls(container)
  const marked = container.querySelector<HTMLElement>('[data-qv-focus-first]')
  const field = shouldPreferField ? controls.find((control) => control.matches(FIELDS)) : undefined
  const other = controls.find((control) => !control.matches(`${FIELDS}, [data-qv-panel-control]`))
  const first = marked ?? field ?? other ?? controls[0] ?? container
  first.focus({ preventScroll: true })
}

/** Elements that accept text. */
export const TEXT_FIELDS =
  'textarea, input:not([type="checkbox"], [type="radio"]), [contenteditable]:not([contenteditable="false"])'

export const isTextField = (element: Element | null | undefined): boolean =>
  element?.matches(TEXT_FIELDS) ?? false

/** Keeps the Tab key within a dialog, instead of moving the focus to the browser's toolbar. */
export function keepTabFocusInDialog(event: KeyboardEvent<HTMLElement>): void {
  if (event.key !== 'Tab' || event.defaultPrevented) return
  const dialog = event.currentTarget
  if ((event.target as Element).closest('dialog') !== dialog.closest('dialog')) return
  const controls = getFocusableControls(dialog)
  const first = controls[0]
  const last = controls.at(-1)
  const from = event.shiftKey ? first : last
  const to = event.shiftKey ? last : first
  if (document.activeElement !== from && document.activeElement !== dialog) return
  event.preventDefault()
  to?.focus()
}

/**
 * Returns the controls that Tab can reach, and menu items, which are reached with the arrow keys.
 */
const getFocusableControls = (container: HTMLElement): HTMLElement[] =>
  Array.from(container.querySelectorAll<HTMLElement>(FOCUSABLE)).filter(
    (control) =>
      (control.tabIndex >= 0 || control.matches('[role^="menuitem"]')) && canHaveFocus(control),
  )

/** Whether an element is enabled, visible and not inert. */
export const canHaveFocus = (element: HTMLElement): boolean =>
  !element.matches(':disabled') &&
  !element.closest('[inert]') &&
  element.getClientRects().length > 0

/**
 * Focuses an element that isn't focusable itself, such as a row, and makes it focusable until it
 * loses the focus. Screen readers announce all of its text, or with `headingId` only that heading.
 */
export function focusWithTemporaryTabIndex(element: HTMLElement, headingId?: string | null): void {
  if (!element.hasAttribute('tabindex')) {
    const temporaryAttributes = {
      tabindex: '-1',
      ...(headingId && { 'aria-labelledby': headingId }),
    }
    for (const [name, value] of Object.entries(temporaryAttributes))
      element.setAttribute(name, value)
    element.addEventListener('blur', function removeAttributes() {
      // When React moves a row, it removes the row for a moment and then restores the focus. Wait
      // for that before checking whether the row has really lost the focus.
      queueMicrotask(() => {
        if (document.activeElement === element) return
        for (const name of Object.keys(temporaryAttributes)) element.removeAttribute(name)
        element.removeEventListener('blur', removeAttributes)
      })
    })
  }
  element.focus({ preventScroll: true })
}

/** Returns all ancestors of an element, starting with the closest one. */
export function getAncestors({ parentElement }: HTMLElement): HTMLElement[] {
  return parentElement ? [parentElement, ...getAncestors(parentElement)] : []
}

/** Returns the text or label of a control. */
export const getControlName = (control: HTMLElement) => control.ariaLabel ?? control.textContent

/** Returns the control to which an arrow key, Home or End leads, or null for any other key. */
export function getControlToFocusForKey(key: string, controls: HTMLElement[]): HTMLElement | null {
  const index = controls.indexOf(document.activeElement as HTMLElement)
  const steps: Record<string, number> = {
    ArrowDown: index + 1,
    ArrowUp: index < 0 ? -1 : index - 1,
    Home: 0,
    End: -1,
  }
  const step = steps[key]
  return step === undefined ? null : (controls.at(step % controls.length) ?? null)
}
