import { use, useEffect, useEffectEvent } from 'react'
import { OpenContext } from '../../kit/context/index.ts'
import { createHttpClient } from '../../lib/http.ts'
import { pollUntilStopped } from '../../lib/poll.ts'
import type { PublishingChannel } from './programs.ts'

const request = createHttpClient({ fallbackMessage: 'Changes could not be read.' })

/**
 * Calls `onChange` when the service has changed a recurring plan of the channel. Checks every
 * minute while the panel is open, and whenever the user returns to the page. Errors are ignored.
 */
export function useEditorialPlanChanges(channel: PublishingChannel, onChange: () => unknown): void {
  const isOpen = use(OpenContext)
  const reportChange = useEffectEvent(onChange)
  useEffect(() => {
    if (!isOpen) return
    const check = createEditorialPlanChangeChecker(channel, () => reportChange())
    const stop = pollUntilStopped(check, { everyMs: 60_000 })
    const controller = new AbortController()
    const { signal } = controller
    const checkForPlanChanges = () => void check(signal).catch(() => {})
    window.addEventListener('focus', checkForPlanChanges, { signal })
    document.addEventListener('visibilitychange', checkForPlanChanges, { signal })
    return () => {
      controller.abort()
      stop()
    }
  }, [channel, isOpen])
}

/**
 * Creates a function that checks whether recurring plans have changed. Calls are ignored while a
 * check or the resulting reload is running.
 */
function createEditorialPlanChangeChecker(channel: PublishingChannel, onChange: () => unknown) {
  let lastMarker = ''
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
      const isNew = lastMarker !== '' && marker !== lastMarker
      lastMarker = marker
      if (isNew && !signal.aborted) await onChange()
    } finally {
      isChecking = false
    }
  }
}
