export interface ScrollAnchor {
  /** What is read now. */
  hold(): void
  /** How far it has been moved since, by what has changed its height above. */
  shift(): number
}

/** Knows what stands at the top of a list, so that it can be brought back there. */
export function createScrollAnchor(list: HTMLElement): ScrollAnchor {
  let mark: Element | null = null
  let markedAt = 0
  const topOf = (element: Element) =>
    element.getBoundingClientRect().top - list.getBoundingClientRect().top

  return {
    hold() {
      mark = firstWithin(list, list.getBoundingClientRect())
      markedAt = mark ? topOf(mark) : 0
    },
    shift: () => (mark?.isConnected ? topOf(mark) - markedAt : 0),
  }
}

/** The smallest part that begins in view: a long message is read from somewhere in its middle. */
function firstWithin(parent: Element, view: DOMRect): Element | null {
  for (const child of parent.children) {
    const { top, bottom } = child.getBoundingClientRect()
    if (bottom <= view.top) continue
    if (top >= view.bottom) return null
    const found = top >= view.top ? child : firstWithin(child, view)
    if (found) return found
  }
  return null
}
