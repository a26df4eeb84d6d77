import {
  Children,
  isValidElement,
  useEffect,
  useEffectEvent,
  useRef,
  useState,
  type ComponentProps,
  type ReactElement,
} from 'react'
import { List } from './Row.tsx'
import { rowsNear, type NearRows } from './rowsNear.ts'

/** This far above and below the window rows are there already. */
const MARGIN = 600
/** Of a row that was never drawn. */
const USUAL_HEIGHT = 50

interface Shown extends NearRows {
  /** The row that has the focus: it stays, however far away. */
  held: string | null
}

/**
 * A `List` for thousands of rows: in the page are only those near the window. What a row keeps
 * itself goes with it, so nothing should be typed there.
 */
export function LongList({ children, ...list }: Omit<ComponentProps<typeof List>, 'ref'>) {
  const rows = Children.toArray(children).filter((row) => isValidElement(row))
  const box = useRef<HTMLUListElement>(null)
  const [heights, setHeights] = useState<ReadonlyMap<string | null, number>>(new Map())
  const [shown, setShown] = useState<Shown>({ from: 0, to: 50, held: null })
  const heightOf = ({ key }: ReactElement) => heights.get(key) ?? USUAL_HEIGHT
  const parts = partsOf(rows, shown, heightOf)

  const look = useEffectEvent(() => {
    if (!box.current) return
    const boxes = Array.from(box.current.children)
    const changed = new Map<string | null, number>()
    for (const [index, part] of parts.entries()) {
      const height = boxes[index]?.getBoundingClientRect().height
      if ('row' in part && height && height !== heights.get(part.row.key))
        changed.set(part.row.key, height)
    }
    if (changed.size > 0) setHeights(new Map([...heights, ...changed]))

    const focused = parts[boxes.findIndex((row) => row.contains(document.activeElement))]
    const held = focused && 'row' in focused ? focused.row.key : null
    const { top } = box.current.getBoundingClientRect()
    const near = rowsNear(
      rows.map((row) => changed.get(row.key) ?? heightOf(row)),
      -top - MARGIN,
      window.innerHeight - top + MARGIN,
    )
    if (near.from !== shown.from || near.to !== shown.to || held !== shown.held)
      setShown({ ...near, held })
  })
  useEffect(() => {
    const update = () => look()
    const size = new ResizeObserver(update)
    if (box.current) size.observe(box.current)
    // In whichever box the list scrolls.
    window.addEventListener('scroll', update, { capture: true, passive: true })
    window.addEventListener('resize', update)
    return () => {
      size.disconnect()
      window.removeEventListener('scroll', update, { capture: true })
      window.removeEventListener('resize', update)
    }
  }, [])

  return (
    <List {...list} ref={box}>
      {parts.map((part, index) =>
        'row' in part ? (
          part.row
        ) : (
          <li key={`room ${index}`} aria-hidden="true" style={{ height: part.room }} />
        ),
      )}
    </List>
  )
}

type ListPart = { row: ReactElement } | { room: number }

/** The rows that are drawn, and the room that the others take. */
function partsOf(
  rows: readonly ReactElement[],
  { from, to, held }: Shown,
  heightOf: (row: ReactElement) => number,
): ListPart[] {
  const parts: ListPart[] = []
  for (const [index, row] of rows.entries()) {
    const last = parts.at(-1)
    if ((index >= from && index < to) || row.key === held) parts.push({ row })
    else if (last && 'room' in last) last.room += heightOf(row)
    else parts.push({ room: heightOf(row) })
  }
  return parts
}
