export interface ScrollAnchor {
  /** What is read now. */
  hold(): void
  /** How far it has been moved since, by what has changed its height above. */
  shift(): number
}

/** Knows what stands at the top of a list, so that it can be brought back there. */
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

/** At its end an answer is drawn anew: the same part of it, of which there may be several. */
function findAgain(lost: Element, bubble: Element): Element | null {
  const alike = (place: ParentNode) =>
    [...place.querySelectorAll(lost.tagName)].filter(
      ({ textContent }) => textContent === lost.textContent,
    )
  const before = lost.getRootNode() as Element
  return (bubble.isConnected && alike(bubble)[alike(before).indexOf(lost)]) || null
}

/** The smallest part that begins in view: a long message is read from somewhere in its middle. */
function firstWithin(parent: Element, view: DOMRect): Element | null {
  for (const child of parent.children) {
    const { top, bottom } = child.getBoundingClientRect()
    // What fades in has its elements for a moment only.
    if (bottom <= view.top || child.matches('.qv-stream-arrival')) continue
    if (top >= view.bottom) return null
    const found = top >= view.top ? child : firstWithin(child, view)
    if (found) return found
  }
  return null
}
