import { getControlsInside, createFinderForMovedControl } from './findRecordControl.ts'
import { getAncestors, getControlName } from './focus.ts'
import { isFocusLostOrOnFallback } from './recoverLostFocus.ts'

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
    // A list may have a better element and focus it first, so wait a frame.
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
   * The position among the controls with the same name, in each ancestor, because all cards in a
   * list may have a button "Open".
   */
  const ancestors = getAncestors(control).map((ancestor) => ({
    place: ancestor,
    index: sameNameControls.filter((each) => ancestor.contains(each)).indexOf(control),
  }))
  const findInRecord = createFinderForMovedControl(control)
  return () => {
    if (control.isConnected) return control
    const remaining = ancestors.find(({ place }) => place.isConnected)
    return (
      findInRecord() ?? (remaining && getControlsWithSameName(remaining.place)[remaining.index])
    )
  }
}
