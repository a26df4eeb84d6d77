/**
 * Returns the rows that have focus or selected text. They stay in the DOM wherever the user
 * scrolls. Otherwise, keyboard users would lose their position, and copied text would have gaps.
 */
export function getFocusedAndSelectedRowIndexes(list: HTMLElement): number[] {
  const selection = document.getSelection()
  const getContainingRowIndexes = (node: Node | null | undefined) => {
    const element = node instanceof Element ? node : node?.parentElement
    const row = list.contains(node ?? null) ? element?.closest('[data-index]') : null
    return row ? [Number(row.getAttribute('data-index'))] : []
  }
  const selectedRows = [
    ...getContainingRowIndexes(selection?.anchorNode),
    ...getContainingRowIndexes(selection?.focusNode),
  ]
  return [
    ...getContainingRowIndexes(document.activeElement),
    ...createNumberRange(Math.min(...selectedRows), Math.max(...selectedRows)),
  ]
}

/** Calls `onMissing` when the selection includes rows that aren't in the DOM. */
export function watchSelectionOfUnrenderedRows(
  list: HTMLElement,
  onMissing: () => void,
): () => void {
  const isRowMissingFromDom = (index: number) => !list.querySelector(`[data-index="${index}"]`)
  const reportMissingSelectedRows = () => {
    if (getFocusedAndSelectedRowIndexes(list).some(isRowMissingFromDom)) onMissing()
  }
  document.addEventListener('selectionchange', reportMissingSelectedRows)
  return () => document.removeEventListener('selectionchange', reportMissingSelectedRows)
}

export const createNumberRange = (first: number, last: number): number[] =>
  first <= last ? Array.from({ length: last - first + 1 }, (_, index) => first + index) : []
