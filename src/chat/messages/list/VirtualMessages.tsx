import { useEffect, useLayoutEffect, useMemo, useReducer, type ReactNode } from 'react'
import { useChatState } from '../../useChatState.tsx'
import { MessageListItem } from '../MessageListItem.tsx'
import { useChatAutoScroll, type AutoScroll } from '../motion/useChatAutoScroll.ts'
import { MessageForCopying } from './MessageForCopying.tsx'
import { createNumberRange, watchSelectionOfUnrenderedRows } from './rowsInUse.ts'
import { preventKeyboardScrollInterruption } from './preventKeyboardScrollInterruption.ts'
import { freezeHeightDuringScrollBarDrag } from './freezeHeightDuringScrollBarDrag.ts'
import { usePrintOrSearchRows, type RowRange } from './usePrintOrSearchRows.ts'
import { useAssistantAvatarUrl } from './useAssistantAvatarUrl.ts'
import { useIsCopyingAllMessages } from './useIsCopyingAllMessages.ts'
import { useDisplayedMessages, type DisplayedMessage } from './useDisplayedMessages.ts'
import {
  getRowHeight,
  getSpacingAroundRows,
  useMessageVirtualizer,
  type MessageRow,
  type MessageVirtualizer,
} from './useMessageVirtualizer.ts'

interface VirtualMessagesProps {
  scroller: HTMLElement
  /** Content above the messages. It is displayed as the first row of the list. */
  header: ReactNode
}

const HEADER_ROW: MessageRow = { key: 'above' }

/**
 * How a row is rendered:
 *
 * - `positioned`: near the visible area, at a position set by the virtualizer.
 * - `inFlow`: in the normal page flow, while the browser prints or searches the conversation.
 * - `onlyForCopying`: only while the browser copies the whole conversation.
 */
type RowMode = 'positioned' | 'inFlow' | 'onlyForCopying'

/**
 * The messages of one conversation, scrolled to the end. Only those near the visible area are in
 * the DOM.
 */
export default function VirtualMessages({ scroller, header }: VirtualMessagesProps) {
  const messages = useDisplayedMessages()
  const rows = useMemo(() => [HEADER_ROW, ...messages], [messages])
  const avatarUrl = useAssistantAvatarUrl()
  const autoScroll = useChatAutoScroll(scroller)
  const virtualizer = useMessageVirtualizer(scroller, rows, autoScroll)
  const { rowsToRender, inFlowRange } = useRowsToRender(scroller, virtualizer, rows.length)
  useScrollUpdates(scroller, messages, inFlowRange, autoScroll)
  useLayoutEffect(() => freezeHeightDuringScrollBarDrag(scroller), [scroller])
  useLayoutEffect(() => preventKeyboardScrollInterruption(scroller), [scroller])
  useRenderSelectedRows(scroller)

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
      data-in-flow={inFlowRange ? true : undefined}
      style={inFlowRange ? getSpacingAroundRows(virtualizer, inFlowRange) : undefined}
      ref={virtualizer.containerRef}
    >
      {rowsToRender.map(({ index, mode }) => {
        const { key, message } = rows[index]!
        if (message && mode === 'onlyForCopying')
          return (
            <div key={key} className="qv-thread-row">
              <MessageForCopying message={message} />
            </div>
          )
        const layout =
          mode === 'inFlow'
            ? { style: { containIntrinsicBlockSize: `auto ${getRowHeight(virtualizer, index)}px` } }
            : { ref: virtualizer.measureElement }
        return (
          <div key={key} className="qv-thread-row" data-index={index} {...layout}>
            {message ? <MessageListItem message={message} avatarUrl={avatarUrl} /> : headerRow}
          </div>
        )
      })}
    </div>
  )
}

/** Returns the rows to render. `inFlowRange` is set if they are in the normal page flow. */
function useRowsToRender(
  scroller: HTMLElement,
  virtualizer: MessageVirtualizer,
  rowCount: number,
): { rowsToRender: { index: number; mode: RowMode }[]; inFlowRange: RowRange | null } {
  const nearbyIndexes = virtualizer.getVirtualItems().map(({ index }) => index)
  const inFlowRange = usePrintOrSearchRows(rowCount, () => ({
    from: nearbyIndexes[0] ?? 0,
    to: nearbyIndexes.at(-1) ?? 0,
  }))
  const isCopying = useIsCopyingAllMessages(scroller)

  if (inFlowRange) {
    const indexes = createNumberRange(inFlowRange.from, inFlowRange.to)
    return { rowsToRender: indexes.map((index) => ({ index, mode: 'inFlow' })), inFlowRange }
  }
  const indexes = isCopying ? createNumberRange(0, rowCount - 1) : nearbyIndexes
  const rowsToRender = indexes.map((index) => ({
    index,
    mode: nearbyIndexes.includes(index) ? ('positioned' as const) : ('onlyForCopying' as const),
  }))
  return { rowsToRender, inFlowRange }
}

/** Keeps the newest line or the user's reading position in view when the list changes. */
function useScrollUpdates(
  scroller: HTMLElement,
  messages: readonly DisplayedMessage[],
  inFlowRange: RowRange | null,
  { jumpToLatest, heightChanged }: AutoScroll,
) {
  const arrivalCount = useChatState((state) => state.arrivalCount)
  const lastSentKey = messages.findLast(({ message }) => message.locallySubmittedAt)?.key

  // The virtualizer also calls `heightChanged`, but not for a message whose height equals its
  // estimate.
  useLayoutEffect(heightChanged, [heightChanged, messages])
  // Scroll to messages that the user sends, and to important ones that arrive.
  useLayoutEffect(jumpToLatest, [jumpToLatest, lastSentKey, arrivalCount])
  // When more rows are rendered in the page flow, the visible ones move. Adjust the scroll position
  // right away, because the next scroll event would otherwise count as scrolling by the user.
  useLayoutEffect(heightChanged, [heightChanged, inFlowRange?.from, inFlowRange?.to])
  useHeightObserver(scroller, inFlowRange !== null, heightChanged)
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
