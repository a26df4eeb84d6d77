import { listen } from '../../../lib/events.ts'
import { startPoll } from '../../../lib/poll.ts'

interface Watch {
  refresh: () => Promise<void>
  /** Whether updates are expected. If not, requests are only checked when the user returns. */
  isAwaited: () => boolean
}

/**
 * Refreshes now, and then regularly while updates are expected. Returns a function that stops it.
 */
export function followRuns({ refresh, isAwaited }: Watch): () => void {
  const leaving = new AbortController()
  const { signal } = leaving
  const refreshInView = () => void (document.hidden || refresh())
  window.addEventListener('focus', refreshInView, { signal })
  window.addEventListener('online', refreshInView, { signal })
  document.addEventListener('visibilitychange', refreshInView, { signal })
  // A window that stayed in front fires no `focus` event.
  const stopListening = listen('quorvin:user-returned', refreshInView)
  refreshInView()
  const stopPoll = startPoll(() => isAwaited() && refresh(), { everyMs: 2500, first: 'later' })
  return () => {
    stopPoll()
    stopListening()
    leaving.abort()
  }
}
