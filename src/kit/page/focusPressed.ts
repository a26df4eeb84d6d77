import { CONTROLS } from './trackInRecord.ts'
import { canHaveFocus } from './focus.ts'
import { findAgain } from './wayBack.ts'

let findPressed: () => HTMLElement | undefined = () => undefined

/**
 * Returns a function that finds the last clicked control outside of panels, even if it was removed
 * for a panel and rendered again.
 */
export const lastPressed = () => findPressed

/**
 * In Safari, a clicked button doesn't get the focus, but the element around it does. This focuses
 * the button, as other browsers do: what it opens then scrolls into view, and closing that restores
 * the focus.
 */
export function focusPressed(): () => void {
  const controller = new AbortController()
  const early = { capture: true, signal: controller.signal }
  let press: MouseEvent | null = null

  const note = (event: MouseEvent) => {
    press = event
  }
  const follow = ({ target, detail }: MouseEvent) => {
    const control = target instanceof Element ? target.closest<HTMLElement>(CONTROLS) : null
    if (!control) return
    if (!control.closest('[data-qv-at-side]')) findPressed = findAgain(control)
    const { activeElement } = document
    const isLeftToHolder = control !== activeElement && activeElement?.contains(control)
    // Suggestions and toolbars leave the focus in the text field that they belong to.
    const isByMouse = detail > 0 && !press?.defaultPrevented
    if (isLeftToHolder && isByMouse && canHaveFocus(control)) control.focus({ preventScroll: true })
  }
  window.addEventListener('mousedown', note, early)
  window.addEventListener('click', follow, early)
  return () => controller.abort()
}
