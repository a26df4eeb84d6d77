import { useEffect, useEffectEvent, useLayoutEffect, useState, type RefObject } from 'react'
import { useIsPrinting } from '../../page/printing.ts'
import { getVisibleRowRange, type RowRange } from './getVisibleRowRange.ts'

/**
 * Distance from the window, in pixels, at which the rows of a long list are rendered before they
 * scroll into view.
 */
const MARGIN = 600
/**
 * Lists with up to this number of rows are rendered completely, so that the browser's own search
 * finds each row.
 */
const MAX_PLAIN_ROWS = 100
/** The assumed height of a row in pixels, until the first rows are rendered and measured. */
const DEFAULT_HEIGHT = 50

type Key = string | number

/**
 * A part of a long list: a rendered row, or an empty space as high as the rows that it replaces.
 */
type ListPart = { key: Key } | { emptyHeight: number }

interface VisibleRows extends RowRange {
  /**
   * Keys of rows that stay rendered even if they are out of view: the row that had the focus last,
   * and rows that are being dragged or edited.
   */
  keysInUse: readonly Key[]
}

/**
 * Selector for rows that must stay rendered: they are being dragged, or contain a field whose
 * incomplete input would be lost.
 */
const IN_USE = '[data-qv-dragged], :has([data-qv-unfinished])'

/**
 * Returns the parts of a long list: rows to render, and the height of the rows that are left out
 * between them. Render one element for each part at the end of `listElement` or of its table. A row
 * is rendered if it is near the window, in use or was just added.
 */
export function useVirtualRows(
  rowKeys: readonly Key[],
  listElement: RefObject<HTMLElement | null>,
): readonly ListPart[] {
  const [heights, setHeights] = useState<ReadonlyMap<Key, number>>(new Map())
  const [defaultHeight, setDefaultHeight] = useState(DEFAULT_HEIGHT)
  const [visibleRows, setVisibleRows] = useState<VisibleRows>({ from: 0, to: 50, keysInUse: [] })
  const addedKey = useLastAddedRowKey(rowKeys)
  const getRowHeight = (key: Key) => heights.get(key) ?? defaultHeight
  const rendersAll = useIsPrinting() || rowKeys.length <= MAX_PLAIN_ROWS
  const shouldRenderRow = (key: Key, index: number) =>
    rendersAll ||
    (index >= visibleRows.from && index < visibleRows.to) ||
    visibleRows.keysInUse.includes(key) ||
    key === addedKey
  const parts = getRowsAndEmptySpaces(rowKeys, shouldRenderRow, getRowHeight)

  const storeHeights = (changedHeights: ReadonlyMap<Key, number>) => {
    if (changedHeights.size === 0) return
    setHeights(new Map([...heights, ...changedHeights]))
    // Rows that haven't been rendered yet are assumed to have the average height. Calculate it only
    // once. Otherwise, the height of the list would change with each new row.
    const isFirstMeasurement = heights.size === 0
    if (isFirstMeasurement) setDefaultHeight(getAverage([...changedHeights.values()]))
  }
  const updateVisibleRows = useEffectEvent(() => {
    const elements = findPartElements(listElement.current, parts.length)
    const [firstElement] = elements
    if (!firstElement) return
    const renderedRows = parts.flatMap((part, index) => {
      const element = elements[index]
      return element && 'key' in part ? [{ key: part.key, element }] : []
    })
    const changedHeights = findChangedHeights(renderedRows, heights)
    storeHeights(changedHeights)

    const { top } = firstElement.getBoundingClientRect()
    const range = getVisibleRowRange(
      rowKeys.map((key) => changedHeights.get(key) ?? getRowHeight(key)),
      -top - MARGIN,
      window.innerHeight - top + MARGIN,
    )
    const keysInUse = findKeysInUse(renderedRows, visibleRows.keysInUse)
    const hasChanged =
      range.from !== visibleRows.from ||
      range.to !== visibleRows.to ||
      keysInUse.join() !== visibleRows.keysInUse.join()
    if (hasChanged) setVisibleRows({ ...range, keysInUse })
  })
  useEffect(() => {
    const handleViewportChange = () => updateVisibleRows()
    const size = new ResizeObserver(handleViewportChange)
    if (listElement.current) size.observe(listElement.current)
    // Any element around the list may be the one that scrolls, so listen to all scroll events of
    // the page.
    window.addEventListener('scroll', handleViewportChange, { capture: true, passive: true })
    window.addEventListener('resize', handleViewportChange)
    return () => {
      size.disconnect()
      window.removeEventListener('scroll', handleViewportChange, { capture: true })
      window.removeEventListener('resize', handleViewportChange)
    }
  }, [listElement])

  // Set a minimum height. While rows are being replaced, Safari would otherwise treat the list as
  // short, and scroll to the top.
  const hasEmptySpaces = parts.some((part) => 'emptyHeight' in part)
  const minHeight = hasEmptySpaces
    ? `${rowKeys.reduce<number>((sum, key) => sum + getRowHeight(key), 0)}px`
    : ''
  useLayoutEffect(() => {
    listElement.current?.style.setProperty('min-height', minHeight)
  }, [listElement, minHeight])
  return parts
}

/** Returns the elements of a list that were rendered for its parts, in the same order. */
function findPartElements(container: Element | null, partCount: number): Element[] {
  const list = container?.querySelector(':scope > table') ?? container
  // The parts are the last elements. In a table, its header comes before them.
  return Array.from(list?.children ?? []).slice(-partCount)
}

interface RenderedRow {
  key: Key
  element: Element
}

/** `previousKeys` are those that this function has returned last. */
function findKeysInUse(rows: readonly RenderedRow[], previousKeys: readonly Key[]): Key[] {
  const rowWithFocus = rows.find(({ element }) => element.contains(document.activeElement))
  const isInUse = ({ key, element }: RenderedRow) => {
    // If the focus has left the list, keep the row that had it last.
    const hadFocusLast = rowWithFocus
      ? element === rowWithFocus.element
      : previousKeys.includes(key)
    return hadFocusLast || element.matches(IN_USE)
  }
  return rows.filter(isInUse).map(({ key }) => key)
}

function findChangedHeights(rows: readonly RenderedRow[], heights: ReadonlyMap<Key, number>) {
  const changedHeights = new Map<Key, number>()
  for (const { key, element } of rows) {
    const { height } = element.getBoundingClientRect()
    if (height && height !== heights.get(key)) changedHeights.set(key, height)
  }
  return changedHeights
}

/** Returns the key of the row that was added last, or undefined if several were added at once. */
function useLastAddedRowKey(keys: readonly Key[]): Key | undefined {
  const [lastKeys, setLastKeys] = useState<{ keys: readonly Key[]; added?: Key | undefined }>({
    keys,
  })
  const hasSameKeys =
    keys.length === lastKeys.keys.length && keys.every((key, index) => key === lastKeys.keys[index])
  if (!hasSameKeys) {
    const before = new Set(lastKeys.keys)
    const addedKeys = keys.filter((key) => !before.has(key))
    // If rows were only removed or moved, keep the key of the last added row.
    if (addedKeys.length === 0) setLastKeys({ keys, added: lastKeys.added })
    else setLastKeys({ keys, added: addedKeys.length === 1 ? addedKeys[0] : undefined })
  }
  return lastKeys.added
}

function getRowsAndEmptySpaces(
  keys: readonly Key[],
  shouldRenderRow: (key: Key, index: number) => boolean,
  getRowHeight: (key: Key) => number,
): ListPart[] {
  const parts: ListPart[] = []
  for (const [index, key] of keys.entries()) {
    const last = parts.at(-1)
    if (shouldRenderRow(key, index)) parts.push({ key })
    else if (last && 'emptyHeight' in last) last.emptyHeight += getRowHeight(key)
    else parts.push({ emptyHeight: getRowHeight(key) })
  }
  return parts
}

const getAverage = (heights: readonly number[]) =>
  heights.reduce((sum, height) => sum + height, 0) / heights.length
