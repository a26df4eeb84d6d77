import { createLatestRequestTracker } from '../../../lib/requestSequence.ts'

type RequestKind = 'user request' | 'background request'

/**
 * Allows one request of the workbench at a time. While one is pending, new ones are ignored, except
 * that a request by the user replaces a background request.
 */
export function createRequestGate() {
  const requests = createLatestRequestTracker()
  let pendingRequest: RequestKind | null = null

  return {
    /** Returns null if the request can't start now. */
    start(kind: RequestKind) {
      const canReplacePending = pendingRequest === 'background request' && kind === 'user request'
      if (pendingRequest && !canReplacePending) return null
      pendingRequest = kind
      const isCurrent = requests.start()
      return {
        /** Whether the request hasn't been replaced, so that its response can be used. */
        isCurrent,
        /** Lets other requests start. Only call this for the current request. */
        finish() {
          pendingRequest = null
        },
      }
    },
    isUserRequestPending: () => pendingRequest === 'user request',
    /** Ignores the response of a pending request. */
    dispose: requests.invalidate,
  }
}
