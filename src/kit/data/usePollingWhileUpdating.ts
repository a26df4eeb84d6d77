import { useState } from 'react'
import { usePoll } from './usePoll.ts'

interface PollingOptions {
  /**
   * What is being updated, such as the id of a view. The requests are counted separately for each
   * subject. Objects are compared by identity.
   */
  subject: unknown
  /** Whether the service is still updating the subject, according to the last response. */
  isUpdating: boolean
  isPaused?: boolean
  everyMs?: number
  maxRequests?: number
}

/**
 * Reloads data while the service is updating it in the background. Gives up after `maxRequests`
 * requests; `hasGivenUp` is then true.
 */
export function usePollingWhileUpdating(
  reload: () => Promise<unknown>,
  { subject, isUpdating, isPaused = false, everyMs = 4000, maxRequests = 75 }: PollingOptions,
) {
  const [lastCount, setLastCount] = useState({ subject, requests: 0 })
  const requests = lastCount.subject === subject ? lastCount.requests : 0
  const hasGivenUp = isUpdating && requests >= maxRequests
  const isPolling = isUpdating && !hasGivenUp && !isPaused
  usePoll(
    () => {
      setLastCount({ subject, requests: requests + 1 })
      return reload()
    },
    { everyMs, enabled: isPolling },
  )
  return {
    isPolling,
    hasGivenUp,
    /** Starts counting from 0 again, for example because the user has requested an update. */
    resetCount: () => setLastCount({ subject, requests: 0 }),
  }
}
