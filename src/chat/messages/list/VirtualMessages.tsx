import { useEffect, useLayoutEffect, useReducer, type ReactNode } from 'react'
import { useChatState } from '../../useChatState.tsx'
import { MessageListItem } from '../MessageListItem.tsx'
import { useChatAutoScroll } from '../motion/useChatAutoScroll.ts'
import { MessageForCopying } from './MessageForCopying.tsx'
import { createNumberRange, watchSelectionOfUnrenderedRows } from './rowsInUse.ts'
import { preventKeyboardScrollInterruption } from './preventKeyboardScrollInterruption.ts'
import { freezeHeightDuringScrollBarDrag } from './freezeHeightDuringScrollBarDrag.ts'
import { usePrintOrSearchRows } from './usePrintOrSearchRows.ts'
import { useAssistantAvatarUrl } from './useAssistantAvatarUrl.ts'
import { useIsCopyingAllMessages } from './useIsCopyingAllMessages.ts'
import { useDisplayedMessages } from './useDisplayedMessages.ts'
import {
  getRowHeight,
  getSpacingAroundRows,
  useMessageVirtualizer,
} from './useMessageVirtualizer.ts'

interface VirtualMessagesProps {
  scroller: HTMLElement
  /** Content above the messages. It is displayed as the first row of the list. */
  header: ReactNode
}

/**
 * The messages of one conversation, scrolled to the end. Only those near the visible area are in
 * the DOM.
 */
export default function VirtualMessages({ scroller, header }: VirtualMessagesProps) {
  const messages = useDisplayedMessages()
  const avatarUrl = useAssistantAvatarUrl()
  const arrivalCount = useChatState((state) => state.arrivalCount)
  const lastSentKey = messages.findLast(({ message }) => message.locallySubmittedAt)?.key
  const autoScroll = useChatAutoScroll(scroller)
  const { jumpToLatest, heightChanged } = autoScroll
  const { list: virtualizer, getRowKey } = useMessageVirtualizer(scroller, messages, autoScroll)

  // Also call `heightChanged` when messages change, because `onChange` isn't called for a message
  // whose height equals its estimate.
  useLayoutEffect(heightChanged, [heightChanged, messages])
  useLayoutEffect(jumpToLatest, [jumpToLatest, lastSentKey, arrivalCount])
  useLayoutEffect(() => freezeHeightDuringScrollBarDrag(scroller), [scroller])
  useLayoutEffect(() => preventKeyboardScrollInterruption(scroller), [scroller])

  const nearbyRows = virtualizer.getVirtualItems()
  const inFlowRows = usePrintOrSearchRows(messages.length + 1, () => ({
    from: nearbyRows[0]?.index ?? 0,
    to: nearbyRows.at(-1)?.index ?? 0,
  }))
  const isCopying = useIsCopyingAllMessages(scroller)
  // Usually, only the rows near the visible area are rendered, each at its own position. The
  // browser needs more of them to print, search or copy the conversation. For printing and
  // searching, they are in the normal page flow.
  const mode = inFlowRows ? 'in-flow' : isCopying ? 'copying' : 'virtual'
  const isInFlow = mode === 'in-flow'

  // When more rows are rendered in the page flow, the visible ones move. Adjust the scroll position
  // right away, because the next scroll event would otherwise count as scrolling by the user.
  useLayoutEffect(heightChanged, [heightChanged, inFlowRows?.from, inFlowRows?.to])
  useLayoutEffect(() => {
    if (!isInFlow) return undefined
    const observer = new ResizeObserver(heightChanged)
    observer.observe(scroller.firstElementChild!)
    return () => observer.disconnect()
  }, [heightChanged, isInFlow, scroller])
  // Selected rows have to be rendered, because the browser only copies text that is in the DOM.
  const [, forceRender] = useReducer((times: number) => times + 1, 0)
  useEffect(() => watchSelectionOfUnrenderedRows(scroller, forceRender), [scroller])

  function getRowsToRender() {
    if (mode === 'virtual') return nearbyRows
    const { from, to } = inFlowRows ?? { from: 0, to: messages.length }
    return createNumberRange(from, to).map((index) => ({ key: getRowKey(index), index }))
  }
  const isRenderedOnlyForCopying = (index: number) =>
    mode === 'copying' && !nearbyRows.some((row) => row.index === index)
  // The conversation's title only appears after the first answer. Until then, reserve space for it,
  // so that the messages don't move when it appears.
  const hasTitle = messages[0]?.message.role === 'system'
  return (
    <div
      className="qv-thread-list"
      data-in-flow={isInFlow || undefined}
      style={inFlowRows ? getSpacingAroundRows(virtualizer, inFlowRows) : undefined}
      ref={virtualizer.containerRef}
    >
      {getRowsToRender().map(({ key, index }) => {
        // Row 0 is the header, so it has no message.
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
            ref={isInFlow ? null : virtualizer.measureElement}
            style={
              isInFlow
                ? { containIntrinsicBlockSize: `auto ${getRowHeight(virtualizer, index)}px` }
                : undefined
            }
          >
            {displayedMessage ? (
              <MessageListItem message={displayedMessage.message} avatarUrl={avatarUrl} />
            ) : (
              <>
                {header}
                {!hasTitle && <div className="qv-thread-title-room" />}
              </>
            )}
          </div>
        )
      })}
    </div>
  )
}
