/**
 * For requests that may finish out of order: only the one that was started last may use its
 * response.
 * `const isNewest = loads.start(); …await…; if (!isNewest()) return`.
 */
export function createLatest() {
  let newest = 0
  return {
    start() {
      const own = ++newest
      return () => own === newest
    },
    /** Ignores the responses of all pending requests. */
    invalidate() {
      newest++
    },
  }
}
