import { elementScroll, useVirtualizer, type ReactVirtualizer } from '@tanstack/react-virtual'
import { useCallback, useRef, useState } from 'react'
import type { AutoScroll } from '../motion/useChatAutoScroll.ts'
import { estimateMessageHeight } from './estimatedHeight.ts'
import { createNumberRange, getFocusedAndSelectedRowIndexes } from './rowsInUse.ts'
import type { DisplayedMessage } from './useDisplayedMessages.ts'

type MessageVirtualizer = ReactVirtualizer<HTMLElement, HTMLElement>

const MAX_WIDTH = 896
/**
 * Space below each row, in pixels. The measured size of a row includes it. The list has the same
 * space at its beginning and at its end.
 */
const ROW_GAP = 24
const HEADER_KEY = 'above'
/** Distance to the visible area up to which messages are rendered, in pixels. */
const RENDER_MARGIN = 400

/**
 * Determines which messages are near the visible area, and positions them. Row 0 is the header, and
 * `messages[0]` is in row 1.
 */
export function useMessageVirtualizer(
  scroller: HTMLElement,
  messages: readonly DisplayedMessage[],
  { isFollowing, heightChanged, adjustScroll }: AutoScroll,
) {
  const lastHeight = useRef(0)
  const count = messages.length + 1
  const [width] = useState(() => Math.min(scroller.clientWidth, MAX_WIDTH))
  const estimateRowHeight = (index: number) => {
    const displayedMessage = messages[index - 1]
    return displayedMessage ? estimateMessageHeight(displayedMessage.message, width) : 0
  }
  const getRowKey = useCallback(
    (index: number) => messages[index - 1]?.key ?? HEADER_KEY,
    [messages],
  )
  // oxlint-disable-next-line react/incompatible-library -- this code isn't memoized by a compiler
  const virtualizer: MessageVirtualizer = useVirtualizer({
    count,
    getScrollElement: () => scroller,
    getItemKey: getRowKey,
    estimateSize: estimateRowHeight,
    paddingStart: ROW_GAP,
    paddingEnd: ROW_GAP,
    // Start at the end of the list.
    initialOffset: () => messages.reduce((sum, _, index) => sum + estimateRowHeight(index + 1), 0),
    // The library calls this after `useVirtualizer` has returned, so `virtualizer` is defined.
    rangeExtractor: ({ startIndex, endIndex }) => {
      const rows = new Set([
        ...getRowIndexesToRender(virtualizer, startIndex, endIndex),
        ...getFocusedAndSelectedRowIndexes(scroller),
      ])
      return [...rows].filter((index) => index < count).toSorted((a, b) => a - b)
    },
    // Rows re-render when scrolling counts as finished. Wait longer than usual for that, because
    // the list scrolls with short pauses while it follows an answer.
    isScrollingResetDelay: 1000,
    directDomUpdates: true,
    directDomUpdatesMode: 'position',
    // With `adjustScroll`, the library's corrections don't count as scrolling by the user.
    scrollToFn: (...target) => adjustScroll(() => elementScroll(...target)),
    onChange(instance) {
      const size = instance.getTotalSize()
      if (size === lastHeight.current) return
      lastHeight.current = size
      heightChanged()
    },
  })
  // If a row above the visible area changes its height, let the library correct the scroll
  // position. In Safari, it waits until the user has stopped scrolling by wheel, because the
  // correction would interrupt that. `heightChanged` handles all other changes of height.
  virtualizer.shouldAdjustScrollPositionOnItemSizeChange = ({ end }) =>
    !isFollowing() && end <= (virtualizer.scrollOffset ?? 0)
  return { virtualizer, getRowKey }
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

function getRowIndexesToRender(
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
