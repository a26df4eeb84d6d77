const CHECK_EVERY_MS = 60_000
/** Several changes within this time cause a single update. */
const BATCH_DELAY_MS = 250
/** Minimum time between two updates. */
const MIN_INTERVAL_MS = 5000
/** Maximum delay after repeated failures. */
const MAX_DELAY_MS = 900_000

/** Decides when the dashboard's next update starts. */
export function createUpdateTiming(random: () => number) {
  let failures = 0
  /** Time at which the next update should start, as a timestamp. 0 before the first update. */
  let dueAt = 0
  /**
   * No automatic update starts before this time, even if one is due. Limits the requests after each
   * update, and even more after a failure.
   */
  let blockedUntil = 0

  return {
    /** Returns the time until the next update in milliseconds. */
    getDelay() {
      const remaining = Math.max(dueAt, blockedUntil) - Date.now()
      // A longer delay is only possible if the device's clock was set back, so ignore it.
      return remaining > MAX_DELAY_MS ? 0 : Math.max(0, remaining)
    },
    /**
     * Plans an update after a short delay, so that several changes cause a single one. It still
     * waits until `blockedUntil`.
     */
    planBatchedUpdate() {
      dueAt = Math.min(dueAt, Date.now() + BATCH_DELAY_MS)
    },
    /** `hasMore` means that the next update already has something to load or to check. */
    planAfterSuccess({ hasMore }: { hasMore: boolean }) {
      failures = 0
      blockedUntil = Date.now() + MIN_INTERVAL_MS
      // The random part prevents many clients from sending their requests at the same time.
      dueAt = Date.now() + (hasMore ? BATCH_DELAY_MS : CHECK_EVERY_MS * (0.9 + 0.2 * random()))
    },
    planAfterFailure() {
      failures++
      const delay = Math.min(MAX_DELAY_MS, CHECK_EVERY_MS * 2 ** Math.min(failures, 4))
      blockedUntil = dueAt = Date.now() + delay
    },
  }
}
