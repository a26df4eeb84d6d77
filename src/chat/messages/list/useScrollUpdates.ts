import { useLayoutEffect } from 'react'
import { useChatState } from '../../useChatState.tsx'
import type { AutoScroll } from '../motion/useChatAutoScroll.ts'
import type { DisplayedMessage } from './useDisplayedMessages.ts'
import type { RowRange } from './usePrintOrSearchRows.ts'

/**
 * Keeps the newest line or the user's reading position in view when the list changes. `inFlowRange`
 * contains the rows that are in the page flow, while the browser prints or searches them.
 */
export function useScrollUpdates(
  scroller: HTMLElement,
  messages: readonly DisplayedMessage[],
  inFlowRange: RowRange | null,
  autoScroll: AutoScroll,
) {
  const arrivalCount = useChatState((state) => state.arrivalCount)
  const lastSentKey = messages.findLast(({ message }) => message.locallySubmittedAt)?.key

  // The virtualizer calls `heightChanged` when the measured height of the list changes. Call it
  // for new messages, too, because their height may have been estimated correctly.
  useLayoutEffect(() => autoScroll.heightChanged(), [autoScroll, messages])
  // Scroll to messages that the user sends, and to important ones that arrive.
  useLayoutEffect(() => autoScroll.jumpToLatest(), [autoScroll, lastSentKey, arrivalCount])
  // When more rows are rendered in the page flow, the visible ones move. Adjust the scroll position
  // right away, because the next scroll event would otherwise count as scrolling by the user.
  useLayoutEffect(
    () => autoScroll.heightChanged(),
    [autoScroll, inFlowRange?.from, inFlowRange?.to],
  )
  useHeightObserver(scroller, inFlowRange !== null, autoScroll.heightChanged)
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
