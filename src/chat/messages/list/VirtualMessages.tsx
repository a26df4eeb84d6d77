import { elementScroll, useVirtualizer, type ReactVirtualizer } from '@tanstack/react-virtual'
import { useCallback, useLayoutEffect, useRef, type ReactNode } from 'react'
import { useChat } from '../../useChat.tsx'
import { MessageListItem } from '../MessageListItem.tsx'
import { useChatAutoScroll } from '../motion/useChatAutoScroll.ts'
import { useChatAvatar } from './useChatAvatar.ts'
import { useShownMessages } from './useShownMessages.ts'

interface VirtualMessagesProps {
  scroller: HTMLElement
  /** The first row. */
  above: ReactNode
}

type List = ReactVirtualizer<HTMLElement, HTMLElement>

const USUAL_HEIGHT = 80
const PADDING = 24
/** How far beyond the view messages are drawn. */
const MARGIN = 400

/** One conversation. Only what is near the view is in the page; it opens at its end. */
export default function VirtualMessages({ scroller, above }: VirtualMessagesProps) {
  const messages = useShownMessages()
  const avatarUrl = useChatAvatar()
  const arrivals = useChat((state) => state.arrivals)
  const lastSent = messages.findLast(({ message }) => message.locallySubmittedAt)?.key
  const { jumpToLatest, heightChanged, correct } = useChatAutoScroll(scroller)
  const height = useRef(0)
  const count = messages.length + 1
  // oxlint-disable-next-line react/incompatible-library -- nothing here is memoized by a compiler
  const list: List = useVirtualizer({
    count,
    getScrollElement: () => scroller,
    getItemKey: useCallback((index: number) => messages[index - 1]?.key ?? 'above', [messages]),
    estimateSize: () => USUAL_HEIGHT,
    paddingStart: PADDING,
    paddingEnd: PADDING,
    initialOffset: () => count * USUAL_HEIGHT,
    rangeExtractor: ({ startIndex, endIndex }) => near(list, startIndex, endIndex),
    // A following list scrolls with short pauses: none of them is news to the rows.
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

  useLayoutEffect(jumpToLatest, [jumpToLatest, lastSent, arrivals])

  return (
    <div className="qv-thread-list" ref={list.containerRef}>
      {list.getVirtualItems().map(({ key, index }) => {
        const shown = messages[index - 1]
        return (
          <div key={key} className="qv-thread-row" data-index={index} ref={list.measureElement}>
            {shown ? <MessageListItem message={shown.message} avatarUrl={avatarUrl} /> : above}
          </div>
        )
      })}
    </div>
  )
}

function near({ measurementsCache: rows }: List, first: number, last: number): number[] {
  const top = (rows[first]?.start ?? 0) - MARGIN
  const bottom = (rows[last]?.end ?? 0) + MARGIN
  let from = first
  let to = last
  while ((rows[from - 1]?.end ?? -Infinity) > top) from -= 1
  while ((rows[to + 1]?.start ?? Infinity) < bottom) to += 1
  return Array.from({ length: to - from + 1 }, (_, index) => from + index)
}
