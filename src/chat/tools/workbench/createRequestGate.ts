import { createLatestRequestTracker } from '../../../lib/requestSequence.ts'

/**
 * Decides which requests of the workbench can start. New ones are ignored while another one is
 * pending. Only a request by the user can replace a pending background request.
 */
export function createRequestGate() {
  const requests = createLatestRequestTracker()
  let pendingRequest: 'user request' | 'background request' | null = null

  return {
    /**
     * Starts a request, and returns a function to check whether it's still the latest one. Returns
     * null if a pending request doesn't allow a new one.
     */
    start(isInBackground = false): (() => boolean) | null {
      if (pendingRequest === 'user request' || (pendingRequest && isInBackground)) return null
      pendingRequest = isInBackground ? 'background request' : 'user request'
      return requests.start()
    },
    /** Call this when the latest request has ended, so that others can start. */
    finish() {
      pendingRequest = null
    },
    isUserRequestPending: () => pendingRequest === 'user request',
    /** Ignores the responses of pending requests. */
    invalidate: requests.invalidate,
  }
}
