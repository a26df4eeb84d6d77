import { startPoll } from '../../../lib/poll.ts'

interface Watch {
  look: () => Promise<void>
  /** Whether anything is expected; otherwise only the user's return is a reason to look. */
  isAwaited: () => boolean
}

/** Looks at once, then regularly while there is something to wait for, until the result is called. */
export function followRuns({ look, isAwaited }: Watch): () => void {
  const leaving = new AbortController()
  const { signal } = leaving
  const lookAgain = () => void (document.hidden || look())
  window.addEventListener('focus', lookAgain, { signal })
  window.addEventListener('online', lookAgain, { signal })
  document.addEventListener('visibilitychange', lookAgain, { signal })
  lookAgain()
  const stopPoll = startPoll(() => isAwaited() && look(), { everyMs: 2500, first: 'later' })
  return () => {
    stopPoll()
    leaving.abort()
  }
}
