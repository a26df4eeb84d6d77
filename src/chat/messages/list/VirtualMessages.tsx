import { elementScroll, useVirtualizer, type ReactVirtualizer } from '@tanstack/react-virtual'
import {
  useCallback,
  useEffect,
  useLayoutEffect,
  useReducer,
  useRef,
  useState,
  type ReactNode,
} from 'react'
import { useChat } from '../../useChat.tsx'
import { MessageListItem } from '../MessageListItem.tsx'
import { useChatAutoScroll } from '../motion/useChatAutoScroll.ts'
import { CopiedMessage } from './CopiedMessage.tsx'
import { estimatedHeight } from './estimatedHeight.ts'
import { onRowsMissing, range, rowsInUse } from './rowsInUse.ts'
import { scrollByKeys } from './scrollByKeys.ts'
import { steadyScrollBar } from './steadyScrollBar.ts'
import { useAllRows } from './useAllRows.ts'
import { useChatAvatar } from './useChatAvatar.ts'
import { useIsCopied } from './useIsCopied.ts'
import { useShownMessages } from './useShownMessages.ts'

interface VirtualMessagesProps {
  scroller: HTMLElement
  /** Displayed as the first row. */
  above: ReactNode
}

type List = ReactVirtualizer<HTMLElement, HTMLElement>

const MAX_WIDTH = 896
const PADDING = 24
/** Distance to the visible area up to which messages are rendered, in pixels. */
const MARGIN = 400

/**
 * The messages of one conversation, scrolled to the end. Only those near the visible area are in
 * the DOM.
 */
export default function VirtualMessages({ scroller, above }: VirtualMessagesProps) {
  const messages = useShownMessages()
  const avatarUrl = useChatAvatar()
  const arrivals = useChat((state) => state.arrivals)
  const lastSent = messages.findLast(({ message }) => message.locallySubmittedAt)?.key
  const { isFollowing, jumpToLatest, heightChanged, correct } = useChatAutoScroll(scroller)
  // The title appears after the first answer. Reserve its space, so that nothing moves.
  const isTitled = messages[0]?.message.role === 'system'
  const height = useRef(0)
  const count = messages.length + 1
  const [width] = useState(() => Math.min(scroller.clientWidth, MAX_WIDTH))
  const estimateSize = (index: number) => {
    const shown = messages[index - 1]
    return shown ? estimatedHeight(shown.message, width) : 0
  }
  const keyOf = useCallback((index: number) => messages[index - 1]?.key ?? 'above', [messages])
  // oxlint-disable-next-line react/incompatible-library -- this code isn't memoized by a compiler
  const list: List = useVirtualizer({
    count,
    getScrollElement: () => scroller,
    getItemKey: keyOf,
    estimateSize,
    paddingStart: PADDING,
    paddingEnd: PADDING,
    initialOffset: () => messages.reduce((sum, _, index) => sum + estimateSize(index + 1), 0),
    rangeExtractor: ({ startIndex, endIndex }) => {
      const rows = new Set([...rowsNear(list, startIndex, endIndex), ...rowsInUse(scroller)])
      return [...rows].filter((index) => index < count).toSorted((a, b) => a - b)
    },
    // The list scrolls with short pauses while it follows an answer. Rows must not re-render in
    // each of them.
    isScrollingResetDelay: 1000,
    directDomUpdates: true,
    directDomUpdatesMode: 'position',
    scrollToFn: (...target) => correct(() => elementScroll(...target)),
    onChange(changed) {
      const size = changed.getTotalSize()
      if (size === height.current) return
      height.current = size
      heightChanged()
    },
  })
  // In Safari, scrolling by wheel stops when the scroll position is set. The library therefore
  // delays that for changes above the visible area. `heightChanged` handles all others, because it
  // keeps the exact line in place instead of a row.
  list.shouldAdjustScrollPositionOnItemSizeChange = ({ end }) =>
    !isFollowing() && end <= (list.scrollOffset ?? 0)

  // `onChange` isn't called for a message whose height equals its estimate.
  useLayoutEffect(heightChanged, [heightChanged, messages])
  useLayoutEffect(jumpToLatest, [jumpToLatest, lastSent, arrivals])
  useLayoutEffect(() => steadyScrollBar(scroller), [scroller])
  useLayoutEffect(() => scrollByKeys(scroller), [scroller])
  const near = list.getVirtualItems()
  const all = useAllRows(count, () => ({ from: near[0]?.index ?? 0, to: near.at(-1)?.index ?? 0 }))
  const isInFlow = all !== null
  // Don't wait for the scroll event, which would treat the new position as the user's.
  useLayoutEffect(heightChanged, [heightChanged, all?.from, all?.to])
  useLayoutEffect(() => {
    if (!isInFlow) return undefined
    const grown = new ResizeObserver(heightChanged)
    grown.observe(scroller.firstElementChild!)
    return () => grown.disconnect()
  }, [heightChanged, isInFlow, scroller])
  const [, draw] = useReducer((times: number) => times + 1, 0)
  useEffect(() => onRowsMissing(scroller, draw), [scroller])

  const isCopied = useIsCopied(scroller)
  const { from, to } = all ?? { from: 0, to: count - 1 }
  const rows =
    all || isCopied ? range(from, to).map((index) => ({ key: keyOf(index), index })) : near
  const isOnlyCopied = (index: number) => !all && !near.some((row) => row.index === index)
  return (
    <div
      className="qv-thread-list"
      data-in-flow={isInFlow || undefined}
      style={all ? roomAround(list, all) : undefined}
      ref={list.containerRef}
    >
      {rows.map(({ key, index }) => {
        const shown = messages[index - 1]
        if (shown && isOnlyCopied(index))
          return (
            <div key={key} className="qv-thread-row">
              <CopiedMessage message={shown.message} />
            </div>
          )
        return (
          <div
            key={key}
            className="qv-thread-row"
            data-index={index}
            ref={all ? null : list.measureElement}
            style={all ? { containIntrinsicBlockSize: `auto ${sizeOf(list, index)}px` } : undefined}
          >
            {shown ? <MessageListItem message={shown.message} avatarUrl={avatarUrl} /> : above}
            {!shown && !isTitled && <div className="qv-thread-title-room" />}
          </div>
        )
      })}
    </div>
  )
}

/** Height of a row without the gap below it. */
const sizeOf = ({ measurementsCache }: List, index: number) =>
  Math.max(0, (measurementsCache[index]?.size ?? 0) - PADDING)

/** Reserves the space of rows that aren't rendered yet. */
const roomAround = (list: List, { from, to }: { from: number; to: number }) => ({
  paddingBlockStart: list.measurementsCache[from]?.start,
  paddingBlockEnd: list.getTotalSize() - (list.measurementsCache[to]?.end ?? 0),
})

function rowsNear({ measurementsCache: rows }: List, first: number, last: number): number[] {
  const top = (rows[first]?.start ?? 0) - MARGIN
  const bottom = (rows[last]?.end ?? 0) + MARGIN
  let from = first
  let to = last
  while ((rows[from - 1]?.end ?? -Infinity) > top) from -= 1
  while ((rows[to + 1]?.start ?? Infinity) < bottom) to += 1
  return range(from, to)
}
