import { useEffect, useEffectEvent, useRef } from 'react'
import { useToast } from '../../data/useToast.ts'

/**
 * Announces `message` to screen reader users each time `state` changes, for example after a click
 * or a long task. Use it for notices, because screen readers don't announce a notice that already
 * contains its text when it appears. The first known state isn't announced.
 */
export function useAnnounceStateChange(
  state: unknown,
  message: string | false | null | undefined,
): void {
  const announce = useToast('screen-reader')
  const lastState = useRef(state)
  const handleChange = useEffectEvent(() => {
    const before = lastState.current
    lastState.current = state
    if (before !== undefined && before !== state && message) announce(message)
  })
  useEffect(() => handleChange(), [state])
}
