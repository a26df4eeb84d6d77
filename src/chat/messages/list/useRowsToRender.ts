import { createNumberRange } from './rowsInUse.ts'
import { useIsCopyingAllMessages } from './useIsCopyingAllMessages.ts'
import type { MessageVirtualizer } from './useMessageVirtualizer.ts'
import { usePrintOrSearchRows, type RowRange } from './usePrintOrSearchRows.ts'

interface RowToRender {
  index: number
  /** Whether the row is only rendered while the browser copies the whole conversation. */
  isOnlyForCopying: boolean
}

/**
 * Returns the rows to render: usually those near the visible area, at positions set by the
 * virtualizer. While the browser prints or searches the conversation, `inFlowRange` is set, and its
 * rows are in the normal page flow.
 */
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
    const rowsToRender = indexes.map((index) => ({ index, isOnlyForCopying: false }))
    return { rowsToRender, inFlowRange }
  }
  const indexes = isCopying ? createNumberRange(0, rowCount - 1) : nearbyIndexes
  const rowsToRender = indexes.map((index) => ({
    index,
    isOnlyForCopying: !nearbyIndexes.includes(index),
  }))
  return { rowsToRender, inFlowRange: null }
}
