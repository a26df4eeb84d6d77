/**
 * For requests that may finish out of order: only the one that was started last may use its
 * response.
 * `const isNewest = loads.start(); …await…; if (!isNewest()) return`.
 */
export function createRequestSequence() {
  let latestNumber = 0
  return {
    start() {
      const requestNumber = ++latestNumber
      return () => requestNumber === latestNumber
    },
    /** Ignores the responses of all pending requests. */
    invalidate() {
      latestNumber++
    },
  }
}
