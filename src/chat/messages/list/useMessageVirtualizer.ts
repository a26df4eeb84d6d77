import { elementScroll, useVirtualizer, type ReactVirtualizer } from '@tanstack/react-virtual'
import { useCallback, useRef, useState } from 'react'
import type { ChatMessage } from '../../engine/records.ts'
import type { AutoScroll } from '../motion/useChatAutoScroll.ts'
import { estimateMessageHeight } from './estimatedHeight.ts'
import { getRowIndexesToRender } from './getRowIndexesToRender.ts'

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
    rangeExtractor: (visibleRange) => getRowIndexesToRender(scroller, virtualizer, visibleRange),
    // Rows re-render when scrolling counts as finished. Wait longer than usual for that, because
    // the list scrolls with short pauses while it follows an answer.
    isScrollingResetDelay: 1000,
    // The library moves the rows itself, without a React render.
    directDomUpdates: true,
    directDomUpdatesMode: 'position',
    // The library's own scrolling, explained below, must not count as scrolling by the user.
    scrollToFn: (...target) => autoScroll.scrollWithoutUnfollowing(() => elementScroll(...target)),
    onChange(instance) {
      const size = instance.getTotalSize()
      if (size === lastHeight.current) return
      lastHeight.current = size
      autoScroll.heightChanged()
    },
  })
  // When a row above the visible area changes its height, the library scrolls by the difference, so
  // that the visible rows don't move. It must not do that while the list follows the newest message,
  // because `autoScroll` then scrolls to the end.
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
