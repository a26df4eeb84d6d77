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
  const { virtualizer, getRowKey } = useMessageVirtualizer(scroller, messages, autoScroll)

  // The virtualizer also calls `heightChanged`, but not for a message whose height equals its
  // estimate.
  useLayoutEffect(heightChanged, [heightChanged, messages])
  // Scroll to messages that the user sends, and to important ones that arrive.
  useLayoutEffect(jumpToLatest, [jumpToLatest, lastSentKey, arrivalCount])
  useLayoutEffect(() => freezeHeightDuringScrollBarDrag(scroller), [scroller])
  useLayoutEffect(() => preventKeyboardScrollInterruption(scroller), [scroller])

  const nearbyRows = virtualizer.getVirtualItems()
  const inFlowRows = usePrintOrSearchRows(messages.length + 1, () => ({
    from: nearbyRows[0]?.index ?? 0,
    to: nearbyRows.at(-1)?.index ?? 0,
  }))
  // Usually, only the rows near the visible area are rendered, each at its own position. The
  // browser needs more of them to print, search or copy the conversation. For printing and
  // searching, they are in the normal page flow.
  const isInFlow = inFlowRows !== null
  const isCopying = useIsCopyingAllMessages(scroller) && !isInFlow

  // When more rows are rendered in the page flow, the visible ones move. Adjust the scroll position
  // right away, because the next scroll event would otherwise count as scrolling by the user.
  useLayoutEffect(heightChanged, [heightChanged, inFlowRows?.from, inFlowRows?.to])
  useHeightObserver(scroller, isInFlow, heightChanged)
  useRenderSelectedRows(scroller)

  function getRowsToRender() {
    if (!isInFlow && !isCopying) return nearbyRows
    const { from, to } = inFlowRows ?? { from: 0, to: messages.length }
    return createNumberRange(from, to).map((index) => ({ key: getRowKey(index), index }))
  }
  const isRenderedOnlyForCopying = (index: number) =>
    isCopying && !nearbyRows.some((row) => row.index === index)

  // The conversation's title only appears after the first answer. Until then, reserve space for it,
  // so that the messages don't move when it appears.
  const hasTitle = messages[0]?.message.role === 'system'
  const headerRow = (
    <>
      {header}
      {!hasTitle && <div className="qv-thread-title-room" />}
    </>
  )

  return (
    <div
      className="qv-thread-list"
      data-in-flow={isInFlow || undefined}
      style={inFlowRows ? getSpacingAroundRows(virtualizer, inFlowRows) : undefined}
      ref={virtualizer.containerRef}
    >
      {getRowsToRender().map(({ key, index }) => {
        // Row 0 is the header, so it has no message.
        const message = messages[index - 1]?.message
        if (message && isRenderedOnlyForCopying(index))
          return (
            <div key={key} className="qv-thread-row">
              <MessageForCopying message={message} />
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
            {message ? <MessageListItem message={message} avatarUrl={avatarUrl} /> : headerRow}
          </div>
        )
      })}
    </div>
  )
}

/** Calls `onChange` when the height of the list changes while its rows are in the page flow. */
function useHeightObserver(scroller: HTMLElement, isInFlow: boolean, onChange: () => void) {
  useLayoutEffect(() => {
    if (!isInFlow) return undefined
    const observer = new ResizeObserver(onChange)
    observer.observe(scroller.firstElementChild!)
    return () => observer.disconnect()
  }, [onChange, isInFlow, scroller])
}

/** Renders all selected rows, because the browser only copies text that is in the DOM. */
function useRenderSelectedRows(scroller: HTMLElement) {
  // The virtualizer reads the selection on each render.
  const [, forceRender] = useReducer((times: number) => times + 1, 0)
  useEffect(() => watchSelectionOfUnrenderedRows(scroller, forceRender), [scroller])
}
