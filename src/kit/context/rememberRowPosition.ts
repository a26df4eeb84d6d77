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
 * returns whether the row was found.
 *
 * A row that was moved within the list isn't followed. For example, if a task is renamed and sorted
 * to the end of its list, the user should stay where they were. The nearest row that has kept its
 * place is used instead.
 */
export function rememberRowPosition(scroller: Element, clientY?: number): () => boolean {
  const { scrollTop } = scroller
  const targetY =
    clientY === undefined
      ? scrollTop + scroller.clientHeight / 2
      : clientY - getContentTop(scroller)
  const nearestRows = findRowsNear(targetY, scroller)
  const childrenBefore = rememberChildrenOfAncestors(nearestRows, scroller)

  return () => {
    const anchor = nearestRows.find(({ row }) => isStillInPlace(row, scroller, childrenBefore))
    if (!anchor) return false
    const distance = getTopInScroller(anchor.row, scroller) - anchor.top
    // Don't scroll if the browser has already kept the row in place, or if the user has scrolled
    // since.
    if (distance !== 0 && scroller.scrollTop === scrollTop)
      scroller.scrollBy({ top: distance, behavior: 'instant' })
    return true
  }
}

interface RowPosition {
  row: Element
  /** In pixels from the top of the scrolled content. */
  top: number
}

/** Returns up to `MAX_ROWS` rows, starting with the one whose center is nearest to `targetY`. */
function findRowsNear(targetY: number, scroller: Element): readonly RowPosition[] {
  const contentTop = getContentTop(scroller)
  return (
    Array.from(scroller.querySelectorAll(ROWS), (row) => {
      const { top, height } = row.getBoundingClientRect()
      const rowTop = top - contentTop
      return { row, top: rowTop, height, distance: Math.abs(rowTop + height / 2 - targetY) }
    })
      .filter(({ height }) => height > 0)
      // Remove rows that contain other rows. In document order, a nested row comes right after its
      // parent, so checking the next row is enough.
      .filter(({ row }, index, all) => !row.contains(all[index + 1]?.row ?? null))
      .toSorted((a, b) => a.distance - b.distance)
      .slice(0, MAX_ROWS)
  )
}

const getTopInScroller = (row: Element, scroller: Element) =>
  row.getBoundingClientRect().top - getContentTop(scroller)

/** Viewport position of the top of the scrolled content. */
const getContentTop = (scroller: Element) =>
  scroller.getBoundingClientRect().top - scroller.scrollTop

type ChildrenByParent = ReadonlyMap<Element, readonly Element[]>

/**
 * Returns the children of the scroller and of all elements between it and the rows. They show later
 * whether a row has been moved.
 */
function rememberChildrenOfAncestors(
  rows: readonly RowPosition[],
  scroller: Element,
): ChildrenByParent {
  const childrenByParent = new Map([[scroller, [...scroller.children]]])
  for (const { row } of rows) {
    let parent = row.parentElement
    // If a parent is already in the map, so are those around it.
    while (parent && !childrenByParent.has(parent)) {
      childrenByParent.set(parent, [...parent.children])
      parent = parent.parentElement
    }
  }
  return childrenByParent
}

/**
 * Whether the row is still at the same place in the list: the row and each of its ancestors have
 * kept a neighbor on at least one side, and no element between the row and the scroller scrolls
 * separately, because that would move the row, too.
 */
function isStillInPlace(row: Element, scroller: Element, childrenBefore: ChildrenByParent) {
  let element = row
  while (element !== scroller) {
    const parent = element.parentElement
    if (!parent) return false
    if (parent !== scroller && isVerticallyScrollable(parent)) return false
    if (!hasKeptNeighbor(element, parent, childrenBefore.get(parent) ?? [])) return false
    element = parent
  }
  return true
}

export const isVerticallyScrollable = (box: Element) =>
  box.scrollHeight > box.clientHeight && /auto|scroll/.test(getComputedStyle(box).overflowY)

/**
 * Returns whether one of the element's neighbors is the same as before. Ignores added and removed
 * children:
 *
 * - `a b c d` → `a new b c d`: b has kept its neighbors a and c.
 * - `a b c d` → `a c d b`: b has been moved to the end and lost both. c has kept its neighbor d.
 */
function hasKeptNeighbor(
  element: Element,
  parent: Element,
  childrenBefore: readonly Element[],
): boolean {
  const previousChildren = new Set(childrenBefore)
  // The children that are still there, in their previous and in their current order.
  const oldOrder = childrenBefore.filter((child) => child.parentElement === parent)
  const newOrder = Array.from(parent.children).filter((child) => previousChildren.has(child))
  const oldIndex = oldOrder.indexOf(element)
  const newIndex = newOrder.indexOf(element)
  // If the element has stayed the first or last one, both neighbors are undefined. That counts, too.
  return (
    oldIndex >= 0 &&
    (oldOrder[oldIndex - 1] === newOrder[newIndex - 1] ||
      oldOrder[oldIndex + 1] === newOrder[newIndex + 1])
  )
}
