export interface ScrollAnchor {
  /** Remembers which element the user is reading, and where it is displayed. */
  savePosition(): void
  /**
   * Returns by how many pixels the element has moved since `savePosition` was called, because
   * content above it has changed its height.
   */
  getShift(): number
}

/**
 * Remembers which element is at the top of the visible area, so that the scroll position can be
 * restored.
 */
export function createScrollAnchor(list: HTMLElement): ScrollAnchor {
  let anchorElement: Element | null = null
  let bubble: Element | null = null
  let anchorTop = 0
  const getTopInList = (element: Element) =>
    element.getBoundingClientRect().top - list.getBoundingClientRect().top

  return {
    savePosition() {
      anchorElement = findFirstElementInView(list, list.getBoundingClientRect())
      bubble = anchorElement?.closest('[data-qv-chat-role]') ?? null
      anchorTop = anchorElement ? getTopInList(anchorElement) : 0
    },
    getShift() {
      if (anchorElement && !anchorElement.isConnected)
        anchorElement = bubble && findReplacementElement(anchorElement, bubble)
      return anchorElement ? getTopInList(anchorElement) - anchorTop : 0
    },
  }
}

/**
 * When an answer is finished, it is rendered with new DOM nodes. Finds the new node for a removed
 * one by its tag and text. If several match, uses the one at the same position among them.
 */
function findReplacementElement(removedElement: Element, bubble: Element): Element | null {
  const findElementsWithSameContent = (parent: ParentNode) =>
    [...parent.querySelectorAll(removedElement.tagName)].filter(
      ({ textContent }) => textContent === removedElement.textContent,
    )
  const oldRoot = removedElement.getRootNode() as Element
  return (
    (bubble.isConnected &&
      findElementsWithSameContent(bubble)[
        findElementsWithSameContent(oldRoot).indexOf(removedElement)
      ]) ||
    null
  )
}

/**
 * Returns the first element that begins in the visible area. The whole message isn't exact enough,
 * because the user may be reading the middle of a long one.
 */
function findFirstElementInView(parent: Element, view: DOMRect): Element | null {
  for (const child of parent.children) {
    const { top, bottom } = child.getBoundingClientRect()
    // Skip text that is fading in. Its elements are removed after the animation.
    if (bottom <= view.top || child.matches('.qv-stream-arrival')) continue
    if (top >= view.bottom) return null
    const found = top >= view.top ? child : findFirstElementInView(child, view)
    if (found) return found
  }
  return null
}
