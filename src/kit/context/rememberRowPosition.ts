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
  const start = getContentTop(scroller)
  const middle = clientY === undefined ? scrollTop + scroller.clientHeight / 2 : clientY - start
  const places = Array.from(scroller.querySelectorAll(ROWS), (row) => {
    const { top, height } = row.getBoundingClientRect()
    return { row, top: top - start, height }
  })
    .filter(({ height }) => height > 0)
    // Remove rows that contain other rows. In document order, a nested row comes right after its
    // parent, so checking the next row is enough.
    .filter(({ row }, index, all) => !row.contains(all[index + 1]?.row ?? null))
    .toSorted((a, b) => getDistanceToMiddle(a, middle) - getDistanceToMiddle(b, middle))
    .slice(0, MAX_ROWS)
  const childrenBefore = new Map<Element, readonly Element[]>()
  for (const { row } of places)
    for (const box of getAncestorsUpToScroller(row, scroller)) {
      if (childrenBefore.has(box)) break
      childrenBefore.set(box, [...box.children])
    }

  return () => {
    const held = places.find(({ row }) => isRowStillInPlace(scroller, row, childrenBefore))
    if (!held) return false
    const top = held.row.getBoundingClientRect().top - getContentTop(scroller) - held.top
    // Don't scroll if the browser has already kept the row in place, or if the user has scrolled
    // since.
    if (top !== 0 && scroller.scrollTop === scrollTop)
      scroller.scrollBy({ top, behavior: 'instant' })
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
  const boxes: Element[] = []
  for (let box = row.parentElement; box; box = box.parentElement) {
    boxes.push(box)
    if (box === scroller) return boxes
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
  const boxes = getAncestorsUpToScroller(row, scroller)
  return (
    boxes.length > 0 &&
    boxes.every((box, level) => {
      const part = boxes[level - 1] ?? row
      return (
        (box === scroller || !isVerticallyScrollable(box)) &&
        hasSameNeighborAsBefore(part, childrenBefore.get(box) ?? [], box)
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
  const old = childrenBefore.filter((each) => each.parentElement === parent)
  const now = Array.from(parent.children).filter((each) => previousChildren.has(each))
  const [was, is] = [old.indexOf(element), now.indexOf(element)]
  return was >= 0 && (old[was - 1] === now[is - 1] || old[was + 1] === now[is + 1])
}
