import { useEffect, useEffectEvent, useLayoutEffect, useState, type RefObject } from 'react'
import { useIsPrinting } from '../../page/printing.ts'
import { rowsNear, type NearRows } from './rowsNear.ts'

/** This far above and below the window rows are there already. */
const MARGIN = 600
/** So many rows are all drawn: the browser's own search finds each of them. */
const FEW = 100
/** Until the first rows are drawn. */
const USUAL_HEIGHT = 50

type Key = string | number

/** A row that is drawn, or the room that others take. */
type ListPart = { key: Key } | { room: number }

interface Shown extends NearRows {
  /** The row that had the focus last, and those that are in work. */
  held: readonly Key[]
}

/** Dragged, or with half a number, which nobody but its field knows. */
const IN_WORK = '[data-qv-dragged], :has([data-qv-unfinished])'

/**
 * The parts of a long list, to be drawn last in `box` or its table, one element for each. In the page
 * are only the rows near the window, and wherever they stand the one in hand and one that was just
 * added.
 */
export function useNearRows(
  keys: readonly Key[],
  box: RefObject<HTMLElement | null>,
): readonly ListPart[] {
  const [heights, setHeights] = useState<ReadonlyMap<Key, number>>(new Map())
  const [usual, setUsual] = useState(USUAL_HEIGHT)
  const [shown, setShown] = useState<Shown>({ from: 0, to: 50, held: [] })
  const added = useAdded(keys)
  const heightOf = (key: Key) => heights.get(key) ?? usual
  const isWhole = useIsPrinting() || keys.length <= FEW
  const isDrawn = (key: Key, index: number) =>
    isWhole ||
    (index >= shown.from && index < shown.to) ||
    shown.held.includes(key) ||
    key === added
  const parts = partsOf(keys, isDrawn, heightOf)

  const look = useEffectEvent(() => {
    const { current: frame } = box
    if (!frame) return
    const list = frame.querySelector(':scope > table') ?? frame
    const elements = Array.from(list.children).slice(-parts.length)
    const [first] = elements
    if (!first) return
    const changed = new Map<Key, number>()
    const held: Key[] = []
    const isFocused = (row: Element) => row.contains(document.activeElement)
    const hasFocus = elements.some(isFocused)
    for (const [index, part] of parts.entries()) {
      const row = elements[index]
      if (!row || !('key' in part)) continue
      const { height } = row.getBoundingClientRect()
      if (height && height !== heights.get(part.key)) changed.set(part.key, height)
      const isHeld = hasFocus ? isFocused(row) : shown.held.includes(part.key)
      if (isHeld || row.matches(IN_WORK)) held.push(part.key)
    }
    if (changed.size > 0) setHeights(new Map([...heights, ...changed]))
    // Only once: the list would else change its length with each new row.
    if (changed.size > 0 && heights.size === 0) setUsual(averageOf([...changed.values()]))

    const { top } = first.getBoundingClientRect()
    const near = rowsNear(
      keys.map((key) => changed.get(key) ?? heightOf(key)),
      -top - MARGIN,
      window.innerHeight - top + MARGIN,
    )
    if (near.from !== shown.from || near.to !== shown.to || held.join() !== shown.held.join())
      setShown({ ...near, held })
  })
  // Safari takes the list for short while rows are exchanged, and the reader back to the top.
  const hasRoom = parts.some((part) => 'room' in part)
  const length = hasRoom ? `${keys.reduce<number>((sum, key) => sum + heightOf(key), 0)}px` : ''
  useLayoutEffect(() => {
    box.current?.style.setProperty('min-height', length)
  }, [box, length])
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
  }, [box])
  return parts
}

/** The row that has come last, unless it came with others. */
function useAdded(keys: readonly Key[]): Key | undefined {
  const [known, setKnown] = useState<{ keys: readonly Key[]; added?: Key | undefined }>({ keys })
  const isSame =
    keys.length === known.keys.length && keys.every((key, index) => key === known.keys[index])
  if (!isSame) {
    const before = new Set(known.keys)
    const [added = known.added, ...others] = keys.filter((key) => !before.has(key))
    setKnown({ keys, added: others.length > 0 ? undefined : added })
  }
  return known.added
}

function partsOf(
  keys: readonly Key[],
  isDrawn: (key: Key, index: number) => boolean,
  heightOf: (key: Key) => number,
): ListPart[] {
  const parts: ListPart[] = []
  for (const [index, key] of keys.entries()) {
    const last = parts.at(-1)
    if (isDrawn(key, index)) parts.push({ key })
    else if (last && 'room' in last) last.room += heightOf(key)
    else parts.push({ room: heightOf(key) })
  }
  return parts
}

const averageOf = (heights: readonly number[]) =>
  heights.reduce((sum, height) => sum + height, 0) / heights.length
