/**
 * Returns the rows that have focus or selected text. They stay in the DOM wherever the user
 * scrolls. Otherwise, keyboard users would lose their position, and copied text would have gaps.
 */
export function getFocusedAndSelectedRows(list: HTMLElement): number[] {
  const selection = document.getSelection()
  const getRowIndexes = (node: Node | null | undefined) => {
    const element = node instanceof Element ? node : node?.parentElement
    const row = list.contains(node ?? null) ? element?.closest('[data-index]') : null
    return row ? [Number(row.getAttribute('data-index'))] : []
  }
  const selected = [...getRowIndexes(selection?.anchorNode), ...getRowIndexes(selection?.focusNode)]
  return [
    ...getRowIndexes(document.activeElement),
    ...range(Math.min(...selected), Math.max(...selected)),
  ]
}

/** Calls `onMissing` when the selection includes rows that aren't in the DOM. */
export function watchSelectionOfUnrenderedRows(
  list: HTMLElement,
  onMissing: () => void,
): () => void {
  const isMissing = (index: number) => !list.querySelector(`[data-index="${index}"]`)
  const checkSelection = () => {
    if (getFocusedAndSelectedRows(list).some(isMissing)) onMissing()
  }
  document.addEventListener('selectionchange', checkSelection)
  return () => document.removeEventListener('selectionchange', checkSelection)
}

export const range = (first: number, last: number): number[] =>
  first <= last ? Array.from({ length: last - first + 1 }, (_, index) => first + index) : []
