import { getControlsInside, createRecordControlFinder } from './findRecordControl.ts'
import { getAncestors, getControlName } from './focus.ts'
import { isFocusLostOrOnFallback } from './fallbackFocus.ts'

const WITHOUT_SCROLLING = { preventScroll: true }

/**
 * Remembers the control that has opened a menu, dialog or panel. Returns a function that restores
 * the focus to it.
 */
export function createFocusRestorer(opener: Element | null): () => void {
  if (!(opener instanceof HTMLElement)) return () => {}
  const find = createFinderForReplacedControl(opener)
  return () => {
    if (opener.isConnected) return opener.focus(WITHOUT_SCROLLING)
    // The control was removed. Wait a frame before looking for its replacement, because its list
    // may focus a better element first.
    requestAnimationFrame(() => {
      if (isFocusLostOrOnFallback()) find()?.focus(WITHOUT_SCROLLING)
    })
  }
}

/**
 * Returns a function that finds a control, even if it was replaced: in the row of the same record,
 * or by its name.
 */
export function createFinderForReplacedControl(
  control: HTMLElement,
): () => HTMLElement | undefined {
  const name = getControlName(control)
  const getControlsWithSameName = (container: Element | null | undefined) =>
    getControlsInside(container).filter((each) => getControlName(each) === name)
  const sameNameControls = getControlsWithSameName(document.body)
  /**
   * For each ancestor, the control's position among the controls in it that have the same name. The
   * name isn't enough to find the control, because each card in a list may have an "Open" button.
   */
  const ancestors = getAncestors(control).map((ancestor) => ({
    place: ancestor,
    index: sameNameControls.filter((each) => ancestor.contains(each)).indexOf(control),
  }))
  const findInRecord = createRecordControlFinder(control)
  return () => {
    if (control.isConnected) return control
    const remaining = ancestors.find(({ place }) => place.isConnected)
    return (
      findInRecord() ?? (remaining && getControlsWithSameName(remaining.place)[remaining.index])
    )
  }
}
