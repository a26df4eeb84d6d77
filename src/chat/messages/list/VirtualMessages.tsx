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
import { useChatState } from '../../useChatState.tsx'
import { MessageListItem } from '../MessageListItem.tsx'
import { useChatAutoScroll } from '../motion/useChatAutoScroll.ts'
import { MessageForCopying } from './MessageForCopying.tsx'
import { estimateMessageHeight } from './estimatedHeight.ts'
import {
  watchSelectionOfUnrenderedRows,
  createNumberRange,
  getFocusedAndSelectedRowIndexes,
} from './rowsInUse.ts'
import { preventKeyboardScrollInterruption } from './preventKeyboardScrollInterruption.ts'
import { freezeHeightDuringScrollBarDrag } from './freezeHeightDuringScrollBarDrag.ts'
import { usePrintOrSearchRows } from './usePrintOrSearchRows.ts'
import { useAssistantAvatarUrl } from './useAssistantAvatarUrl.ts'
import { useIsCopyingAllMessages } from './useIsCopyingAllMessages.ts'
import { useDisplayedMessages } from './useDisplayedMessages.ts'

interface VirtualMessagesProps {
  scroller: HTMLElement
  /** Content above the messages. It is displayed as the first row of the list. */
  header: ReactNode
}

type List = ReactVirtualizer<HTMLElement, HTMLElement>

const MAX_WIDTH = 896
const PADDING = 24
/** Distance to the visible area up to which messages are rendered, in pixels. */
const RENDER_MARGIN = 400

/**
 * The messages of one conversation, scrolled to the end. Only those near the visible area are in
 * the DOM.
 */
export default function VirtualMessages({ scroller, header }: VirtualMessagesProps) {
  const messages = useDisplayedMessages()
  const avatarUrl = useAssistantAvatarUrl()
  const arrivalCount = useChatState((state) => state.arrivalCount)
  const lastSentKey = messages.findLast(({ message }) => message.locallySubmittedAt)?.key
  const { isFollowing, jumpToLatest, heightChanged, adjustScroll } = useChatAutoScroll(scroller)
  // The conversation's title only appears after the first answer. Until then, reserve space for it,
  // so that the messages don't move when it appears.
  const hasTitle = messages[0]?.message.role === 'system'
  const height = useRef(0)
  const count = messages.length + 1
  const [width] = useState(() => Math.min(scroller.clientWidth, MAX_WIDTH))
  const estimateRowHeight = (index: number) => {
    const displayedMessage = messages[index - 1]
    return displayedMessage ? estimateMessageHeight(displayedMessage.message, width) : 0
  }
  const getRowKey = useCallback((index: number) => messages[index - 1]?.key ?? 'above', [messages])
  // oxlint-disable-next-line react/incompatible-library -- this code isn't memoized by a compiler
  const list: List = useVirtualizer({
    count,
    getScrollElement: () => scroller,
    getItemKey: getRowKey,
    estimateSize: estimateRowHeight,
    paddingStart: PADDING,
    paddingEnd: PADDING,
    initialOffset: () => messages.reduce((sum, _, index) => sum + estimateRowHeight(index + 1), 0),
    rangeExtractor: ({ startIndex, endIndex }) => {
      const rows = new Set([
        ...getRowIndexesToRender(list, startIndex, endIndex),
        ...getFocusedAndSelectedRowIndexes(scroller),
      ])
      return [...rows].filter((index) => index < count).toSorted((a, b) => a - b)
    },
    // Rows re-render when scrolling counts as finished. Wait longer than usual for that, because
    // the list scrolls with short pauses while it follows an answer.
    isScrollingResetDelay: 1000,
    directDomUpdates: true,
    directDomUpdatesMode: 'position',
    scrollToFn: (...target) => adjustScroll(() => elementScroll(...target)),
    onChange(changed) {
      const size = changed.getTotalSize()
      if (size === height.current) return
      height.current = size
      heightChanged()
    },
  })
  // If a row above the visible area changes its height, let the library correct the scroll
  // position. In Safari, it waits until the user has stopped scrolling by wheel, because the
  // correction would interrupt that. `heightChanged` handles all other changes of height.
  list.shouldAdjustScrollPositionOnItemSizeChange = ({ end }) =>
    !isFollowing() && end <= (list.scrollOffset ?? 0)

  // Also call `heightChanged` when messages change, because `onChange` isn't called for a message
  // whose height equals its estimate.
  useLayoutEffect(heightChanged, [heightChanged, messages])
  useLayoutEffect(jumpToLatest, [jumpToLatest, lastSentKey, arrivalCount])
  useLayoutEffect(() => freezeHeightDuringScrollBarDrag(scroller), [scroller])
  useLayoutEffect(() => preventKeyboardScrollInterruption(scroller), [scroller])
  const nearbyRows = list.getVirtualItems()
  const allRows = usePrintOrSearchRows(count, () => ({
    from: nearbyRows[0]?.index ?? 0,
    to: nearbyRows.at(-1)?.index ?? 0,
  }))
  const isInFlow = allRows !== null
  // While the page is printed or searched, more rows are rendered, which moves the visible ones.
  // Adjust the scroll position right away, because the next scroll event would otherwise count as
  // scrolling by the user.
  useLayoutEffect(heightChanged, [heightChanged, allRows?.from, allRows?.to])
  useLayoutEffect(() => {
    if (!isInFlow) return undefined
    const observer = new ResizeObserver(heightChanged)
    observer.observe(scroller.firstElementChild!)
    return () => observer.disconnect()
  }, [heightChanged, isInFlow, scroller])
  const [, forceRender] = useReducer((times: number) => times + 1, 0)
  useEffect(() => watchSelectionOfUnrenderedRows(scroller, forceRender), [scroller])

  const isCopying = useIsCopyingAllMessages(scroller)
  const { from, to } = allRows ?? { from: 0, to: count - 1 }
  const rows =
    allRows || isCopying
      ? createNumberRange(from, to).map((index) => ({ key: getRowKey(index), index }))
      : nearbyRows
  const isRenderedOnlyForCopying = (index: number) =>
    !allRows && !nearbyRows.some((row) => row.index === index)
  return (
    <div
      className="qv-thread-list"
      data-in-flow={isInFlow || undefined}
      style={allRows ? getSpacingAroundRows(list, allRows) : undefined}
      ref={list.containerRef}
    >
      {rows.map(({ key, index }) => {
        const displayedMessage = messages[index - 1]
        if (displayedMessage && isRenderedOnlyForCopying(index))
          return (
            <div key={key} className="qv-thread-row">
              <MessageForCopying message={displayedMessage.message} />
            </div>
          )
        return (
          <div
            key={key}
            className="qv-thread-row"
            data-index={index}
            ref={allRows ? null : list.measureElement}
            style={
              allRows
                ? { containIntrinsicBlockSize: `auto ${getRowHeight(list, index)}px` }
                : undefined
            }
          >
            {displayedMessage ? (
              <MessageListItem message={displayedMessage.message} avatarUrl={avatarUrl} />
            ) : (
              header
            )}
            {!displayedMessage && !hasTitle && <div className="qv-thread-title-room" />}
          </div>
        )
      })}
    </div>
  )
}

/** Height of a row without the gap below it. */
const getRowHeight = ({ measurementsCache }: List, index: number) =>
  Math.max(0, (measurementsCache[index]?.size ?? 0) - PADDING)

/**
 * Returns the padding that reserves space for the rows above and below those that are already
 * rendered.
 */
const getSpacingAroundRows = (list: List, { from, to }: { from: number; to: number }) => ({
  paddingBlockStart: list.measurementsCache[from]?.start,
  paddingBlockEnd: list.getTotalSize() - (list.measurementsCache[to]?.end ?? 0),
})

function getRowIndexesToRender(
  { measurementsCache: rows }: List,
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
