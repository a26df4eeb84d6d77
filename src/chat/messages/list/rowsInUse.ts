/**
 * Returns the rows that have focus or selected text. They stay in the DOM wherever the user
 * scrolls. Otherwise, keyboard users would lose their position, and copied text would have gaps.
 */
export function getFocusedAndSelectedRowIndexes(list: HTMLElement): number[] {
  const selection = document.getSelection()
  const selectionEnds = [selection?.anchorNode, selection?.focusNode].flatMap(
    (node) => findRowIndex(list, node) ?? [],
  )
  const selectedRows =
    selectionEnds.length > 0
      ? createNumberRange(Math.min(...selectionEnds), Math.max(...selectionEnds))
      : []
  const focusedRow = findRowIndex(list, document.activeElement)
  return focusedRow === null ? selectedRows : [focusedRow, ...selectedRows]
}

/** Returns the index of the row that contains a node, or null if the node isn't in the list. */
function findRowIndex(list: HTMLElement, node: Node | null | undefined): number | null {
  if (!node || !list.contains(node)) return null
  const element = node instanceof Element ? node : node.parentElement
  const row = element?.closest('[data-index]')
  return row ? Number(row.getAttribute('data-index')) : null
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
