import { useEffect, useState } from 'react'
import { loadModelRoster } from '../tools/models/roster.ts'
import type { VoicePresentation } from './engine/voiceStatus.ts'
import { useVoice, useVoiceStore } from './useVoice.ts'

/**
 * Returns the text to display while waiting for a spoken answer. The component re-renders every
 * second, because the text depends on how long the wait is.
 */
export function useVoiceStatus(): VoicePresentation {
  const { status } = useVoiceStore()
  const isAwaited = useVoice(() => status.isVisible)
  const startedAt = useVoice(() => status.startedAt)
  useVoice((state) => state.statusChangeCount)
  const [now, setNow] = useState(() => Date.now())

  useEffect(() => {
    if (!isAwaited) return undefined
    const updateCurrentTime = () => setNow(Date.now())
    const timer = setInterval(updateCurrentTime, 1000)
    for (const change of ['online', 'offline']) window.addEventListener(change, updateCurrentTime)
    return () => {
      clearInterval(timer)
      for (const change of ['online', 'offline'])
        window.removeEventListener(change, updateCurrentTime)
    }
  }, [isAwaited])

  useEffect(() => {
    if (!isAwaited) return undefined
    let isCurrent = true
    loadModelRoster().then(
      ({ models }) => {
        const model = models.find(({ id }) => id === status.model)
        if (isCurrent) status.modelGroup = model?.group ?? ''
      },
      () => {},
    )
    return () => {
      isCurrent = false
    }
  }, [isAwaited, startedAt, status])
  return status.getPresentation(now, navigator.onLine)
}
