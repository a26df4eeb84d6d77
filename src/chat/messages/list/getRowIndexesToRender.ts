import type { Range } from '@tanstack/react-virtual'
import { createNumberRange, getFocusedAndSelectedRowIndexes } from './rowsInUse.ts'
import type { MessageVirtualizer } from './useMessageVirtualizer.ts'

/** Distance to the visible area up to which messages are rendered, in pixels. */
const RENDER_MARGIN = 400

/** Returns the rows near the visible area, and those that have to stay in the DOM. */
export function getRowIndexesToRender(
  scroller: HTMLElement,
  virtualizer: MessageVirtualizer,
  { startIndex, endIndex, count }: Range,
): number[] {
  const indexes = new Set([
    ...getRowIndexesNearView(virtualizer, startIndex, endIndex),
    ...getFocusedAndSelectedRowIndexes(scroller),
  ])
  // The focused and selected rows are read from the DOM, which may still show a longer list.
  return [...indexes].filter((index) => index < count).toSorted((a, b) => a - b)
}

/**
 * Returns the visible rows, from `first` to `last`, and those within `RENDER_MARGIN`. The library's
 * `overscan` is a number of rows, but the heights of messages differ too much for that.
 */
function getRowIndexesNearView(
  { measurementsCache: rows }: MessageVirtualizer,
  first: number,
  last: number,
): number[] {
  const renderedAreaTop = (rows[first]?.start ?? 0) - RENDER_MARGIN
  const renderedAreaBottom = (rows[last]?.end ?? 0) + RENDER_MARGIN
  let from = first
  let to = last
  while ((rows[from - 1]?.end ?? -Infinity) > renderedAreaTop) from -= 1
  while ((rows[to + 1]?.start ?? Infinity) < renderedAreaBottom) to += 1
  return createNumberRange(from, to)
}
