/**
 * Returns the rows that have focus or selected text. They stay in the DOM wherever the user
 * scrolls. Otherwise, keyboard users would lose their position, and copied text would have gaps.
 */
export function rowsInUse(list: HTMLElement): number[] {
  const selection = document.getSelection()
  const rowOf = (node: Node | null | undefined) => {
    const element = node instanceof Element ? node : node?.parentElement
    const row = list.contains(node ?? null) ? element?.closest('[data-index]') : null
    return row ? [Number(row.getAttribute('data-index'))] : []
  }
  const selected = [...rowOf(selection?.anchorNode), ...rowOf(selection?.focusNode)]
  return [...rowOf(document.activeElement), ...range(Math.min(...selected), Math.max(...selected))]
}

/** Calls `draw` when the selection includes rows that aren't in the DOM. */
export function onRowsMissing(list: HTMLElement, draw: () => void): () => void {
  const isMissing = (index: number) => !list.querySelector(`[data-index="${index}"]`)
  const look = () => rowsInUse(list).some(isMissing) && draw()
  document.addEventListener('selectionchange', look)
  return () => document.removeEventListener('selectionchange', look)
}

export const range = (first: number, last: number): number[] =>
  first <= last ? Array.from({ length: last - first + 1 }, (_, index) => first + index) : []
