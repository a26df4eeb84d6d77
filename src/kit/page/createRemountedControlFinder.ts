import { CONTROLS, getControlsInside } from './findRecordControl.ts'
import { getAncestors, getControlName } from './focus.ts'

/**
 * An ancestor of the focused element, with the children it had when the element received the focus.
 */
export interface FocusedAncestor {
  ancestor: HTMLElement
  childrenBefore: readonly Element[]
}

export const getAddedChildren = ({ ancestor, childrenBefore }: FocusedAncestor): Element[] =>
  Array.from(ancestor.children).filter((child) => !childrenBefore.includes(child))

/**
 * Returns a function that finds a link or button again after it was remounted, for example when an
 * answer is complete. Links are recognized by their name and address, and buttons by their name and
 * the text around them.
 *
 * If several controls match, the one at the same position is returned. For example, if the second of
 * three "Copy" buttons had the focus and all three were replaced, this finds the second new one.
 */
export function createRemountedControlFinder(
  control: HTMLElement,
  ancestors: readonly FocusedAncestor[],
): () => HTMLElement | undefined {
  // Read the name now, because it may change after the click, for example from "Copy" to "Copied".
  const name = control.matches('a, button') ? getControlName(control) : ''
  if (!name) return () => undefined
  return () => {
    const remainingAncestor = ancestors.find(({ ancestor }) => ancestor.isConnected)
    if (!remainingAncestor) return undefined
    const hrefOrText = getHrefOrSurroundingText(control)
    const isMatch = (each: HTMLElement) =>
      // `control` always matches itself, even if its name has changed since the click.
      each === control ||
      (getControlName(each) === name && getHrefOrSurroundingText(each) === hrefOrText)
    // The root node of a removed control is the outermost element that was removed with it.
    const removedRoot = control.getRootNode() as Element
    const removedMatches = getSelfOrControlsInside(removedRoot).filter(isMatch)
    const addedMatches = getAddedChildren(remainingAncestor)
      .flatMap(getSelfOrControlsInside)
      .filter(isMatch)
    const position = removedMatches.indexOf(control)
    return addedMatches[position]
  }
}

/** Returns the controls in an element, or the element itself if it is a control. */
const getSelfOrControlsInside = (element: Element): HTMLElement[] =>
  element instanceof HTMLElement && element.matches(CONTROLS)
    ? [element]
    : getControlsInside(element)

/**
 * Returns what distinguishes controls with the same name: the address of a link, or the text of the
 * closest ancestor that contains more than controls, such as the answer that a "Copy" button copies.
 */
function getHrefOrSurroundingText(control: HTMLElement): string {
  if (control instanceof HTMLAnchorElement) return control.href
  const getTextLength = ({ textContent }: HTMLElement) => textContent.length
  const hasTextOutsideControls = (element: HTMLElement) =>
    getTextLength(element) >
    getControlsInside(element).reduce((sum, each) => sum + getTextLength(each), 0)
  return getAncestors(control).find(hasTextOutsideControls)?.textContent ?? ''
}
