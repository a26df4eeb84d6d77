export interface NearRows {
  from: number
  /** The first that is too far away again. */
  to: number
}

/** They come and go so many at a time. */
const STEP = 25

/**
 * Which rows lie between two heights of their list. Never fewer than two steps: while a panel slides
 * in, nobody can say where its rows will stand.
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
