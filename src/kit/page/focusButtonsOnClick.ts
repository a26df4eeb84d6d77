import { CONTROLS } from './findRecordControl.ts'
import { canHaveFocus } from './focus.ts'
import { createFinderForReplacedControl } from './restoreFocus.ts'

let findLastClicked: () => HTMLElement | undefined = () => undefined

/**
 * Returns a function that finds the last clicked control that isn't in a panel. It also finds the
 * control if it was unmounted and rendered again while a panel was open.
 */
export const getFinderForLastClickedControl = () => findLastClicked

/**
 * In Safari, a clicked button doesn't get the focus, but the element around it does. This focuses
 * the button, as other browsers do: what it opens then scrolls into view, and closing that restores
 * the focus.
 */
export function focusButtonsOnClick(): () => void {
  const controller = new AbortController()
  const captureOptions = { capture: true, signal: controller.signal }
  let mouseDown: MouseEvent | null = null

  const handleMouseDown = (event: MouseEvent) => {
    mouseDown = event
  }
  const handleClick = ({ target, detail }: MouseEvent) => {
    const control = target instanceof Element ? target.closest<HTMLElement>(CONTROLS) : null
    if (!control) return
    if (!control.closest('[data-qv-at-side]'))
      findLastClicked = createFinderForReplacedControl(control)
    const { activeElement } = document
    const isFocusOnAncestor = control !== activeElement && activeElement?.contains(control)
    // Don't focus buttons that prevent the default of `mousedown`: suggestions and toolbars do so
    // to keep the focus in their text field.
    const isByMouse = detail > 0 && !mouseDown?.defaultPrevented
    if (isFocusOnAncestor && isByMouse && canHaveFocus(control))
      control.focus({ preventScroll: true })
  }
  window.addEventListener('mousedown', handleMouseDown, captureOptions)
  window.addEventListener('click', handleClick, captureOptions)
  return () => controller.abort()
}
