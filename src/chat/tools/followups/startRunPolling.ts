import { onAppEvent } from '../../../lib/events.ts'
import { pollUntilStopped } from '../../../lib/poll.ts'

interface PollingOptions {
  refresh: () => Promise<void>
  /**
   * Whether the status of a request is expected to change. If not, requests are only checked when
   * the user returns.
   */
  isUpdateExpected: () => boolean
}

/**
 * Refreshes the status of requests now, and then regularly while changes are expected. Returns a
 * function that stops it.
 */
export function startRunPolling({ refresh, isUpdateExpected }: PollingOptions): () => void {
  const controller = new AbortController()
  const { signal } = controller
  const refreshStatusIfPageVisible = () => {
    if (!document.hidden) void refresh()
  }
  window.addEventListener('focus', refreshStatusIfPageVisible, { signal })
  window.addEventListener('online', refreshStatusIfPageVisible, { signal })
  document.addEventListener('visibilitychange', refreshStatusIfPageVisible, { signal })
  // Also listen for the app's own event, because a window that stayed in front fires no `focus`
  // event when the user returns.
  const stopListening = onAppEvent('quorvin:user-returned', refreshStatusIfPageVisible)
  refreshStatusIfPageVisible()
  const refreshStatusIfUpdateExpected = async () => {
    if (isUpdateExpected()) await refresh()
  }
  const stopPoll = pollUntilStopped(refreshStatusIfUpdateExpected, {
    everyMs: 2500,
    firstRun: 'later',
  })
  return () => {
    stopPoll()
    stopListening()
    controller.abort()
  }
}
