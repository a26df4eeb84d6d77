import { useEffect, useEffectEvent, useLayoutEffect, useState, type RefObject } from 'react'
import { useIsPrinting } from '../../page/printing.ts'
import { getVisibleRowRange, type RowRange } from './getVisibleRowRange.ts'
import {
  getRowHeight,
  measureRows,
  NO_MEASURED_HEIGHTS,
  type RenderedRow,
  type RowHeights,
  type RowKey,
} from './rowHeights.ts'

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

/**
 * A part of a long list: a rendered row, or an empty space as high as the rows that it replaces.
 */
type ListPart = { key: RowKey } | { emptyHeight: number }

interface VisibleRows extends RowRange {
  /**
   * Keys of rows that stay rendered even if they are out of view: the row that had the focus last,
   * and rows that are being dragged or edited.
   */
  keysInUse: readonly RowKey[]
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
  rowKeys: readonly RowKey[],
  listElement: RefObject<HTMLElement | null>,
): readonly ListPart[] {
  const [heights, setHeights] = useState(NO_MEASURED_HEIGHTS)
  const [visibleRows, setVisibleRows] = useState<VisibleRows>({ from: 0, to: 50, keysInUse: [] })
  const addedKey = useLastAddedRowKey(rowKeys)
  const rendersAll = useIsPrinting() || rowKeys.length <= MAX_PLAIN_ROWS
  const shouldRenderRow = (key: RowKey, index: number) =>
    rendersAll ||
    (index >= visibleRows.from && index < visibleRows.to) ||
    visibleRows.keysInUse.includes(key) ||
    key === addedKey
  const parts = getRowsAndEmptySpaces(rowKeys, heights, shouldRenderRow)

  /** Measures the rows that were rendered last, and then decides which rows to render next. */
  const updateVisibleRows = () => {
    const elements = findPartElements(listElement.current, parts.length)
    const [firstElement] = elements
    if (!firstElement) return
    const renderedRows = getRenderedRows(parts, elements)
    const newHeights = measureRows(heights, renderedRows)
    // Without a change, don't replace heights that another event may have stored since the last
    // render.
    if (newHeights !== heights) setHeights(newHeights)

    const { top } = firstElement.getBoundingClientRect()
    const range = getVisibleRowRange(
      rowKeys.map((key) => getRowHeight(newHeights, key)),
      -top - MARGIN,
      window.innerHeight - top + MARGIN,
    )
    const newRows = { ...range, keysInUse: findKeysInUse(renderedRows, visibleRows.keysInUse) }
    if (!areSameRows(newRows, visibleRows)) setVisibleRows(newRows)
  }
  useViewportChangeHandler(listElement, updateVisibleRows)

  const hasEmptySpaces = parts.some((part) => 'emptyHeight' in part)
  const minHeight = hasEmptySpaces
    ? `${rowKeys.reduce<number>((sum, key) => sum + getRowHeight(heights, key), 0)}px`
    : ''
  useMinHeight(listElement, minHeight)
  return parts
}

const areSameRows = (one: VisibleRows, other: VisibleRows) =>
  one.from === other.from && one.to === other.to && one.keysInUse.join() === other.keysInUse.join()

/**
 * Sets a minimum height. While rows are being replaced, Safari would otherwise treat the list as
 * short, and scroll to the top.
 */
function useMinHeight(listElement: RefObject<HTMLElement | null>, minHeight: string) {
  useLayoutEffect(() => {
    listElement.current?.style.setProperty('min-height', minHeight)
  }, [listElement, minHeight])
}

/** Returns the elements of a list that were rendered for its parts, in the same order. */
function findPartElements(container: Element | null, partCount: number): Element[] {
  const list = container?.querySelector(':scope > table') ?? container
  // The parts are the last elements. In a table, its header comes before them.
  return Array.from(list?.children ?? []).slice(-partCount)
}

const getRenderedRows = (parts: readonly ListPart[], elements: readonly Element[]): RenderedRow[] =>
  parts.flatMap((part, index) => {
    const element = elements[index]
    return element && 'key' in part ? [{ key: part.key, element }] : []
  })

/** `previousKeys` are those that this function has returned last. */
function findKeysInUse(rows: readonly RenderedRow[], previousKeys: readonly RowKey[]): RowKey[] {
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

/** Returns the key of the row that was added last, or undefined if several were added at once. */
function useLastAddedRowKey(keys: readonly RowKey[]): RowKey | undefined {
  const [previousKeys, setPreviousKeys] = useState(keys)
  const [lastAddedKey, setLastAddedKey] = useState<RowKey>()
  const hasSameKeys =
    keys.length === previousKeys.length && keys.every((key, index) => key === previousKeys[index])
  if (!hasSameKeys) {
    setPreviousKeys(keys)
    const before = new Set(previousKeys)
    const addedKeys = keys.filter((key) => !before.has(key))
    // If rows were only removed or moved, keep the key of the last added row.
    if (addedKeys.length > 0) setLastAddedKey(addedKeys.length === 1 ? addedKeys[0] : undefined)
  }
  return lastAddedKey
}

function getRowsAndEmptySpaces(
  keys: readonly RowKey[],
  heights: RowHeights,
  shouldRenderRow: (key: RowKey, index: number) => boolean,
): ListPart[] {
  const parts: ListPart[] = []
  for (const [index, key] of keys.entries()) {
    const last = parts.at(-1)
    const height = getRowHeight(heights, key)
    if (shouldRenderRow(key, index)) parts.push({ key })
    else if (last && 'emptyHeight' in last) last.emptyHeight += height
    else parts.push({ emptyHeight: height })
  }
  return parts
}

/** Calls `onChange` when the list may have moved or has another size, also when it is mounted. */
function useViewportChangeHandler(
  listElement: RefObject<HTMLElement | null>,
  onChange: () => void,
) {
  const handleLatestChange = useEffectEvent(onChange)
  useEffect(() => {
    const handleViewportChange = () => handleLatestChange()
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
}
