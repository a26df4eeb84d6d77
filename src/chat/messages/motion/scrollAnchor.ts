export interface ScrollAnchor {
  /** Remembers what the user is reading. */
  hold(): void
  /** Returns how far it has moved since, because the content above it has changed its height. */
  shift(): number
}

/** Remembers what is at the top of a list, so that its position can be restored. */
export function createScrollAnchor(list: HTMLElement): ScrollAnchor {
  let mark: Element | null = null
  let bubble: Element | null = null
  let markedAt = 0
  const topOf = (element: Element) =>
    element.getBoundingClientRect().top - list.getBoundingClientRect().top

  return {
    hold() {
      mark = firstWithin(list, list.getBoundingClientRect())
      bubble = mark?.closest('[data-qv-chat-role]') ?? null
      markedAt = mark ? topOf(mark) : 0
    },
    shift() {
      if (mark && !mark.isConnected) mark = bubble && findAgain(mark, bubble)
      return mark ? topOf(mark) - markedAt : 0
    },
  }
}

/**
 * A finished answer gets new DOM nodes. Finds the element with the same text, of which there may be
 * several.
 */
function findAgain(lost: Element, bubble: Element): Element | null {
  const alike = (place: ParentNode) =>
    [...place.querySelectorAll(lost.tagName)].filter(
      ({ textContent }) => textContent === lost.textContent,
    )
  const before = lost.getRootNode() as Element
  return (bubble.isConnected && alike(bubble)[alike(before).indexOf(lost)]) || null
}

/**
 * Returns the smallest element that begins in the view, because a long message may be read from its
 * middle.
 */
function firstWithin(parent: Element, view: DOMRect): Element | null {
  for (const child of parent.children) {
    const { top, bottom } = child.getBoundingClientRect()
    // Text that is fading in has its own elements, which are removed afterwards.
    if (bottom <= view.top || child.matches('.qv-stream-arrival')) continue
    if (top >= view.bottom) return null
    const found = top >= view.top ? child : firstWithin(child, view)
    if (found) return found
  }
  return null
}
