import { createNumberRange } from './rowsInUse.ts'
import { useIsCopyingAllMessages } from './useIsCopyingAllMessages.ts'
import type { MessageVirtualizer } from './useMessageVirtualizer.ts'
import { usePrintOrSearchRows, type RowRange } from './usePrintOrSearchRows.ts'

interface RowToRender {
  index: number
  /**
   * How the row is rendered:
   *
   * - `positioned`: near the visible area, at a position set by the virtualizer.
   * - `inFlow`: in the normal page flow, while the browser prints or searches the conversation.
   * - `onlyForCopying`: only while the browser copies the whole conversation.
   */
  mode: 'positioned' | 'inFlow' | 'onlyForCopying'
}

/** Returns the rows to render. `inFlowRange` is set if they are in the normal page flow. */
export function useRowsToRender(
  scroller: HTMLElement,
  virtualizer: MessageVirtualizer,
  rowCount: number,
): { rowsToRender: RowToRender[]; inFlowRange: RowRange | null } {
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
  return { rowsToRender, inFlowRange: null }
}
