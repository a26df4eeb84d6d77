/**
 * Prevents an outdated response from replacing a newer one, if requests finish out of order. Only
 * the request that was started last may use its response:
 * `const isNewest = loads.start(); …await…; if (!isNewest()) return`.
 */
export function createLatestRequestTracker() {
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
