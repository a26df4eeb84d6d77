import { listen } from '../../../lib/events.ts'
import { startPoll } from '../../../lib/poll.ts'

interface Watch {
  refresh: () => Promise<void>
  /** Whether anything is expected; otherwise only the user's return is a reason to look. */
  isAwaited: () => boolean
}

/** Looks at once, then regularly while there is something to wait for, until the result is called. */
export function followRuns({ refresh, isAwaited }: Watch): () => void {
  const leaving = new AbortController()
  const { signal } = leaving
  const refreshInView = () => void (document.hidden || refresh())
  window.addEventListener('focus', refreshInView, { signal })
  window.addEventListener('online', refreshInView, { signal })
  document.addEventListener('visibilitychange', refreshInView, { signal })
  // A window that stayed in front gets no focus.
  const stopListening = listen('quorvin:user-returned', refreshInView)
  refreshInView()
  const stopPoll = startPoll(() => isAwaited() && refresh(), { everyMs: 2500, first: 'later' })
  return () => {
    stopPoll()
    stopListening()
    leaving.abort()
  }
}
