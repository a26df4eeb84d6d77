export interface NearRows {
  from: number
  /** Index after the last row. */
  to: number
}

/** Rows are added and removed in groups of this size. */
const STEP = 25

/**
 * Returns the rows between two heights of their list. These are always at least two groups, because
 * the position of the rows is unknown while a panel slides in.
 */
export function rowsNear(heights: readonly number[], top: number, bottom: number): NearRows {
  let end = 0
  let first = heights.length
  let last = 0
  for (const [index, height] of heights.entries()) {
    const start = end
    end += height
    if (end > top && start < bottom) {
      first = Math.min(first, index)
      last = index
    }
  }
  const latest = Math.max(0, heights.length - 2 * STEP)
  const from = Math.floor(Math.min(first, latest) / STEP) * STEP
  return { from, to: Math.max(from + 2 * STEP, Math.ceil((last + 1) / STEP) * STEP) }
}
