import { useEffect, useEffectEvent, useLayoutEffect, useState, type RefObject } from 'react'
import { useIsPrinting } from '../../page/printing.ts'
import { rowsNear, type NearRows } from './rowsNear.ts'

/** Rows within this distance above and below the window are already rendered. */
const MARGIN = 600
/**
 * Up to this number, all rows are rendered, so that the browser's own search finds each of them.
 */
const FEW = 100
/** Used until the first rows are rendered. */
const USUAL_HEIGHT = 50

type Key = string | number

/** A row that is rendered, or the space of those that aren't. */
type ListPart = { key: Key } | { room: number }

interface Shown extends NearRows {
  /** The row that had the focus last, and those that are in use. */
  held: readonly Key[]
}

/** Rows that are being dragged, or contain a field whose incomplete input would be lost. */
const IN_WORK = '[data-qv-dragged], :has([data-qv-unfinished])'

/**
 * Returns the parts of a long list. Render one element for each of them at the end of `box` or of
 * its table. Only rows near the window are rendered, and wherever they are, those that are in use
 * and one that was just added.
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
    // Only once, because otherwise the list would change its length with each new row.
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
  // While rows are being replaced, Safari would treat the list as short, and scroll to the top.
  const hasRoom = parts.some((part) => 'room' in part)
  const length = hasRoom ? `${keys.reduce<number>((sum, key) => sum + heightOf(key), 0)}px` : ''
  useLayoutEffect(() => {
    box.current?.style.setProperty('min-height', length)
  }, [box, length])
  useEffect(() => {
    const update = () => look()
    const size = new ResizeObserver(update)
    if (box.current) size.observe(box.current)
    // Any element around the list may be the one that scrolls.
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

/** Returns the row that was added last, unless it was added with others. */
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
