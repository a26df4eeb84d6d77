import { CONTROLS } from './trackInRecord.ts'
import { canHaveFocus } from './focus.ts'
import { findAgain } from './wayBack.ts'

let findPressed: () => HTMLElement | undefined = () => undefined

/** Finds what was pressed last outside of panels: it may have made room for one, and come back since. */
export const lastPressed = () => findPressed

/**
 * Safari and iPhones give the focus to no button that is pressed, but to what holds it. Here it gets it
 * as everywhere else: what opens then comes into view, and closing it leads back there.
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
    // Suggestions and toolbars leave the focus in the text that they belong to.
    const isByMouse = detail > 0 && !press?.defaultPrevented
    if (isLeftToHolder && isByMouse && canHaveFocus(control)) control.focus({ preventScroll: true })
  }
  window.addEventListener('mousedown', note, early)
  window.addEventListener('click', follow, early)
  return () => controller.abort()
}
