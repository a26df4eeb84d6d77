export interface RowRange {
  from: number
  /** Index after the last row. */
  to: number
}

/** Number of rows that a long list adds or removes at once while the user scrolls. */
const GROUP_SIZE = 25

/**
 * Returns which rows of a long list to render, so that they fill the area between two positions, in
 * pixels from the top of the list. Rows are rendered in groups of `GROUP_SIZE`. There are always at
 * least two groups, because the position of the list is unknown while a panel slides in.
 */
export function getVisibleRowRange(
  rowHeights: readonly number[],
  visibleTop: number,
  visibleBottom: number,
): RowRange {
  let end = 0
  let first = rowHeights.length
  let last = 0
  for (const [index, height] of rowHeights.entries()) {
    const start = end
    end += height
    if (end > visibleTop && start < visibleBottom) {
      first = Math.min(first, index)
      last = index
    }
  }
  const latest = Math.max(0, rowHeights.length - 2 * GROUP_SIZE)
  const from = Math.floor(Math.min(first, latest) / GROUP_SIZE) * GROUP_SIZE
  return {
    from,
    to: Math.max(from + 2 * GROUP_SIZE, Math.ceil((last + 1) / GROUP_SIZE) * GROUP_SIZE),
  }
}
