import { use, useEffect, useEffectEvent } from 'react'
import { OpenContext } from '../../kit/context/index.ts'
import { createClient } from '../../lib/http.ts'
import { startPoll } from '../../lib/poll.ts'
import type { PublishingChannel } from './programs.ts'

const request = createClient({ fallback: 'Changes could not be read.' })

/**
 * Calls `onChange` when the service has changed any recurring plan of a channel. While the panel is
 * open, it looks each minute and whenever the user comes back to the page; nobody hears of a failure.
 */
export function useEditorialPlanChanges(channel: PublishingChannel, onChange: () => unknown): void {
  const isOpen = use(OpenContext)
  const tell = useEffectEvent(onChange)
  useEffect(() => {
    if (!isOpen) return
    const check = createCheck(channel, () => tell())
    const stop = startPoll(check, { everyMs: 60_000 })
    const leaving = new AbortController()
    const { signal } = leaving
    const checkNow = () => void check(signal).catch(() => {})
    window.addEventListener('focus', checkNow, { signal })
    document.addEventListener('visibilitychange', checkNow, { signal })
    return () => {
      leaving.abort()
      stop()
    }
  }, [channel, isOpen])
}

/** One look at a time, what follows from it included. */
function createCheck(channel: PublishingChannel, onChange: () => unknown) {
  let known = ''
  let isChecking = false
  return async (signal: AbortSignal) => {
    if (isChecking || document.hidden) return
    isChecking = true
    try {
      const { marker } = await request('/api/marketing/editorial-plans/changes', {
        query: { channel },
        cache: 'no-store',
        signal,
      })
      if (typeof marker !== 'string') return
      const isNew = known !== '' && marker !== known
      known = marker
      if (isNew && !signal.aborted) await onChange()
    } finally {
      isChecking = false
    }
  }
}
