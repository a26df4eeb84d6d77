/** The entries of lists and tables, without the room that a long one leaves for others, and without menus. */
const ROWS = ':is(li:not([aria-hidden]), tr, [data-qv-record]):not([popover] *)'

/** So many around that place are looked for: when all of them have gone or moved, the list is another. */
const NEAREST = 20

/**
 * Notes which row is in the middle of the view, or at this place of it. What it returns scrolls it back
 * there after others have come in above, and tells whether it was found. A row that has moved among the
 * others takes nobody along.
 */
export function holdRow(scroller: Element, clientY?: number): () => boolean {
  const { scrollTop } = scroller
  const start = startOf(scroller)
  const middle = clientY === undefined ? scrollTop + scroller.clientHeight / 2 : clientY - start
  const places = Array.from(scroller.querySelectorAll(ROWS), (row) => {
    const { top, height } = row.getBoundingClientRect()
    return { row, top: top - start, height }
  })
    .filter(({ height }) => height > 0)
    // What lies within an entry comes right after it, and is what is read.
    .filter(({ row }, index, all) => !row.contains(all[index + 1]?.row ?? null))
    .toSorted((a, b) => distance(a, middle) - distance(b, middle))
    .slice(0, NEAREST)
  const orders = new Map<Element, readonly Element[]>()
  for (const { row } of places)
    for (const box of boxesAround(row, scroller)) {
      if (orders.has(box)) break
      orders.set(box, [...box.children])
    }

  return () => {
    const held = places.find(({ row }) => isHeldBy(scroller, row, orders))
    if (!held) return false
    const top = held.row.getBoundingClientRect().top - startOf(scroller) - held.top
    // The browser may have done the same, and whoever has scrolled meanwhile wanted to.
    if (top !== 0 && scroller.scrollTop === scrollTop)
      scroller.scrollBy({ top, behavior: 'instant' })
    return true
  }
}

/** Where all that can be scrolled begins. */
const startOf = (scroller: Element) => scroller.getBoundingClientRect().top - scroller.scrollTop

const distance = ({ top, height }: { top: number; height: number }, middle: number) =>
  Math.abs(top + height / 2 - middle)

/** From the nearest to the scroller itself. */
function boxesAround(row: Element, scroller: Element): Element[] {
  const boxes: Element[] = []
  for (let box = row.parentElement; box; box = box.parentElement) {
    boxes.push(box)
    if (box === scroller) return boxes
  }
  return []
}

/** Whether it moves with the scroller, and stands among the same others as in these orders. */
function isHeldBy(
  scroller: Element,
  row: Element,
  orders: ReadonlyMap<Element, readonly Element[]>,
): boolean {
  const boxes = boxesAround(row, scroller)
  return (
    boxes.length > 0 &&
    boxes.every((box, level) => {
      const part = boxes[level - 1] ?? row
      return (box === scroller || !scrolls(box)) && keepsNeighbour(part, orders.get(box) ?? [], box)
    })
  )
}

export const scrolls = (box: Element) =>
  box.scrollHeight > box.clientHeight && /auto|scroll/.test(getComputedStyle(box).overflowY)

function keepsNeighbour(part: Element, before: readonly Element[], box: Element): boolean {
  const known = new Set(before)
  const old = before.filter((each) => each.parentElement === box)
  const now = Array.from(box.children).filter((each) => known.has(each))
  const [was, is] = [old.indexOf(part), now.indexOf(part)]
  return was >= 0 && (old[was - 1] === now[is - 1] || old[was + 1] === now[is + 1])
}
