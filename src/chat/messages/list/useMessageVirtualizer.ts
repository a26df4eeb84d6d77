import { elementScroll, useVirtualizer, type ReactVirtualizer } from '@tanstack/react-virtual'
import { useCallback, useRef, useState } from 'react'
import type { ChatMessage } from '../../engine/records.ts'
import type { AutoScroll } from '../motion/useChatAutoScroll.ts'
import { estimateMessageHeight } from './estimatedHeight.ts'
import { createNumberRange, getFocusedAndSelectedRowIndexes } from './rowsInUse.ts'

export type MessageVirtualizer = ReactVirtualizer<HTMLElement, HTMLElement>

/** A row of the message list. The first one is the header, which has no message. */
export interface MessageRow {
  key: string
  message?: ChatMessage
}

/** Maximum width of a message, in pixels. */
const MAX_MESSAGE_WIDTH = 896
/**
 * Space below each row, in pixels. The measured size of a row includes it. The list has the same
 * space at its beginning and at its end.
 */
const ROW_GAP = 24
/** Distance to the visible area up to which messages are rendered, in pixels. */
const RENDER_MARGIN = 400

/** Determines which rows are near the visible area, and positions them. */
export function useMessageVirtualizer(
  scroller: HTMLElement,
  rows: readonly MessageRow[],
  autoScroll: AutoScroll,
): MessageVirtualizer {
  const lastHeight = useRef(0)
  // Isn't updated when the width changes, because it's only used to estimate heights.
  const [messageWidth] = useState(() => Math.min(scroller.clientWidth, MAX_MESSAGE_WIDTH))
  const estimateRowHeight = ({ message }: MessageRow) =>
    message ? estimateMessageHeight(message, messageWidth) : 0
  const getRowKey = useCallback((index: number) => rows[index]!.key, [rows])
  // oxlint-disable-next-line react/incompatible-library -- this code isn't memoized by a compiler
  const virtualizer: MessageVirtualizer = useVirtualizer({
    count: rows.length,
    getScrollElement: () => scroller,
    getItemKey: getRowKey,
    estimateSize: (index) => estimateRowHeight(rows[index]!),
    paddingStart: ROW_GAP,
    paddingEnd: ROW_GAP,
    // Start at the end of the list.
    initialOffset: () => rows.reduce((sum, row) => sum + estimateRowHeight(row), 0),
    // The library calls this after `useVirtualizer` has returned, so `virtualizer` is defined.
    rangeExtractor: ({ startIndex, endIndex, count }) => {
      const indexes = new Set([
        ...getRowIndexesNearView(virtualizer, startIndex, endIndex),
        ...getFocusedAndSelectedRowIndexes(scroller),
      ])
      // The focused and selected rows are read from the DOM, which may still show a longer list.
      return [...indexes].filter((index) => index < count).toSorted((a, b) => a - b)
    },
    // Rows re-render when scrolling counts as finished. Wait longer than usual for that, because
    // the list scrolls with short pauses while it follows an answer.
    isScrollingResetDelay: 1000,
    // The library moves the rows itself, without a React render.
    directDomUpdates: true,
    directDomUpdatesMode: 'position',
    // When the library corrects the scroll position, this must not count as scrolling by the user.
    scrollToFn: (...target) => autoScroll.scrollWithoutUnfollowing(() => elementScroll(...target)),
    onChange(instance) {
      const size = instance.getTotalSize()
      if (size === lastHeight.current) return
      lastHeight.current = size
      autoScroll.heightChanged()
    },
  })
  // When a row above the visible area changes its height, the library scrolls by the difference. It
  // must not do that while the list follows the newest message, because `autoScroll` then
  // scrolls to the end.
  virtualizer.shouldAdjustScrollPositionOnItemSizeChange = ({ end }) =>
    !autoScroll.isFollowing() && end <= (virtualizer.scrollOffset ?? 0)
  return virtualizer
}

/** Height of a row without the gap below it. */
export const getRowHeight = ({ measurementsCache }: MessageVirtualizer, index: number) =>
  Math.max(0, (measurementsCache[index]?.size ?? 0) - ROW_GAP)

/**
 * Returns the padding that reserves space for the rows above and below those that are already
 * rendered.
 */
export const getSpacingAroundRows = (
  virtualizer: MessageVirtualizer,
  { from, to }: { from: number; to: number },
) => ({
  paddingBlockStart: virtualizer.measurementsCache[from]?.start,
  paddingBlockEnd: virtualizer.getTotalSize() - (virtualizer.measurementsCache[to]?.end ?? 0),
})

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
