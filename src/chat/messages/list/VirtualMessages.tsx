import { useEffect, useLayoutEffect, useMemo, useReducer, type ReactNode } from 'react'
import { MessageListItem } from '../MessageListItem.tsx'
import { useChatAutoScroll } from '../motion/useChatAutoScroll.ts'
import { MessageForCopying } from './MessageForCopying.tsx'
import { watchSelectionOfUnrenderedRows } from './rowsInUse.ts'
import { preventKeyboardScrollInterruption } from './preventKeyboardScrollInterruption.ts'
import { freezeHeightDuringScrollBarDrag } from './freezeHeightDuringScrollBarDrag.ts'
import { useRowsToRender } from './useRowsToRender.ts'
import { useAssistantAvatarUrl } from './useAssistantAvatarUrl.ts'
import { useDisplayedMessages } from './useDisplayedMessages.ts'
import {
  getRowHeight,
  getSpacingAroundRows,
  useMessageVirtualizer,
  type MessageRow,
} from './useMessageVirtualizer.ts'
import { useScrollUpdates } from './useScrollUpdates.ts'

interface VirtualMessagesProps {
  scroller: HTMLElement
  /** Content above the messages. It is displayed as the first row of the list. */
  header: ReactNode
}

/** The row that contains the `header`. It has no message. */
const HEADER_ROW: MessageRow = { key: 'above' }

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
  // Usually, the virtualizer positions the rows, and `inFlowRange` is null. Only while the browser
  // prints or searches the conversation, the rows are in the normal page flow.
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
      {rowsToRender.map(({ index, isOnlyForCopying }) => {
        const { key, message } = rows[index]!
        if (message && isOnlyForCopying)
          return (
            <div key={key} className="qv-thread-row">
              <MessageForCopying message={message} />
            </div>
          )
        // To position rows, the virtualizer has to measure them. In the page flow, the browser
        // positions them, but needs the height of those that it hasn't rendered yet.
        const layout = inFlowRange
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

/** Renders all selected rows, because the browser only copies text that is in the DOM. */
function useRenderSelectedRows(scroller: HTMLElement) {
  // The virtualizer reads the selection on each render.
  const [, forceRender] = useReducer((times: number) => times + 1, 0)
  useEffect(() => watchSelectionOfUnrenderedRows(scroller, forceRender), [scroller])
}
