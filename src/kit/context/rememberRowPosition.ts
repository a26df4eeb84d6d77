/**
 * Selector for the entries of lists and tables. Excludes menus, and the `aria-hidden` spacers of
 * long lists.
 */
const ROWS = ':is(li:not([aria-hidden]), tr, [data-qv-record]):not([popover] *)'

/** Maximum number of neighboring rows to remember, in case some of them are removed or moved. */
const MAX_ROWS = 20

/**
 * Remembers the row in the middle of the scroller, or the one at `clientY`. After rows were
 * inserted above it, call the returned function: it scrolls the row back to where it was and
 * returns whether the row was found. A row that was moved within the list isn't followed.
 */
export function rememberRowPosition(scroller: Element, clientY?: number): () => boolean {
  const { scrollTop } = scroller
  const contentTop = getContentTop(scroller)
  const middle =
    clientY === undefined ? scrollTop + scroller.clientHeight / 2 : clientY - contentTop
  const nearestRows = Array.from(scroller.querySelectorAll(ROWS), (row) => {
    const { top, height } = row.getBoundingClientRect()
    return { row, top: top - contentTop, height }
  })
    .filter(({ height }) => height > 0)
    // Remove rows that contain other rows. In document order, a nested row comes right after its
    // parent, so checking the next row is enough.
    .filter(({ row }, index, all) => !row.contains(all[index + 1]?.row ?? null))
    .toSorted((a, b) => getDistanceToMiddle(a, middle) - getDistanceToMiddle(b, middle))
    .slice(0, MAX_ROWS)
  const childrenBefore = new Map<Element, readonly Element[]>()
  for (const { row } of nearestRows)
    for (const ancestor of getAncestorsUpToScroller(row, scroller)) {
      // If an ancestor is already in the map, so are those around it.
      if (childrenBefore.has(ancestor)) break
      childrenBefore.set(ancestor, [...ancestor.children])
    }

  return () => {
    const anchor = nearestRows.find(({ row }) => isRowStillInPlace(scroller, row, childrenBefore))
    if (!anchor) return false
    const newTop = anchor.row.getBoundingClientRect().top - getContentTop(scroller)
    const distance = newTop - anchor.top
    // Don't scroll if the browser has already kept the row in place, or if the user has scrolled
    // since.
    if (distance !== 0 && scroller.scrollTop === scrollTop)
      scroller.scrollBy({ top: distance, behavior: 'instant' })
    return true
  }
}

/** Viewport position of the top of the scrolled content. */
const getContentTop = (scroller: Element) =>
  scroller.getBoundingClientRect().top - scroller.scrollTop

const getDistanceToMiddle = ({ top, height }: { top: number; height: number }, middle: number) =>
  Math.abs(top + height / 2 - middle)

/**
 * Ancestors of the row, from its parent up to the scroller. Empty if the row is no longer in the
 * scroller.
 */
function getAncestorsUpToScroller(row: Element, scroller: Element): Element[] {
  const ancestors: Element[] = []
  for (let ancestor = row.parentElement; ancestor; ancestor = ancestor.parentElement) {
    ancestors.push(ancestor)
    if (ancestor === scroller) return ancestors
  }
  return []
}

/**
 * Whether the row is still at the same place in the list: the row and each of its ancestors have
 * kept a neighbor on at least one side, and no element between the row and the scroller scrolls
 * separately.
 */
function isRowStillInPlace(
  scroller: Element,
  row: Element,
  childrenBefore: ReadonlyMap<Element, readonly Element[]>,
): boolean {
  const ancestors = getAncestorsUpToScroller(row, scroller)
  return (
    ancestors.length > 0 &&
    ancestors.every((ancestor, level) => {
      /** The row itself, or the child of this ancestor that contains the row. */
      const child = ancestors[level - 1] ?? row
      return (
        (ancestor === scroller || !isVerticallyScrollable(ancestor)) &&
        hasSameNeighborAsBefore(child, childrenBefore.get(ancestor) ?? [], ancestor)
      )
    })
  )
}

export const isVerticallyScrollable = (box: Element) =>
  box.scrollHeight > box.clientHeight && /auto|scroll/.test(getComputedStyle(box).overflowY)

function hasSameNeighborAsBefore(
  element: Element,
  childrenBefore: readonly Element[],
  parent: Element,
): boolean {
  const previousChildren = new Set(childrenBefore)
  // The children that are still there, in their previous and in their current order.
  const oldOrder = childrenBefore.filter((child) => child.parentElement === parent)
  const newOrder = Array.from(parent.children).filter((child) => previousChildren.has(child))
  const oldIndex = oldOrder.indexOf(element)
  const newIndex = newOrder.indexOf(element)
  return (
    oldIndex >= 0 &&
    (oldOrder[oldIndex - 1] === newOrder[newIndex - 1] ||
      oldOrder[oldIndex + 1] === newOrder[newIndex + 1])
  )
}
