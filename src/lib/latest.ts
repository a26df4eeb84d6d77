/**
 * For requests that may overtake each other: only the one that started last may use its answer.
 * `const isNewest = loads.start(); …await…; if (!isNewest()) return`.
 */
export function createLatest() {
  let newest = 0
  return {
    start() {
      const own = ++newest
      return () => own === newest
    },
    /** Whatever is under way may no longer use its answer. */
    invalidate() {
      newest++
    },
  }
}
