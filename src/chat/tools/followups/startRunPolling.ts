import { onAppEvent } from '../../../lib/events.ts'
import { pollUntilStopped } from '../../../lib/poll.ts'

/**
 * Refreshes the status of a conversation's runs now, and then regularly while changes are
 * expected. Otherwise, it's only refreshed when the user returns to the page or is online again.
 * Returns a function that stops the polling.
 */
export function startRunPolling(
  refresh: () => Promise<void>,
  isUpdateExpected: () => boolean,
): () => void {
  const controller = new AbortController()
  const { signal } = controller
  const refreshStatusIfPageVisible = () => {
    if (!document.hidden) void refresh()
  }
  window.addEventListener('focus', refreshStatusIfPageVisible, { signal })
  window.addEventListener('online', refreshStatusIfPageVisible, { signal })
  document.addEventListener('visibilitychange', refreshStatusIfPageVisible, { signal })
  // Also listen for the app's own event. If the window keeps the focus while the user is away, no
  // `focus` event fires when they return.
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
