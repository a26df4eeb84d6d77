import { useEffect, useEffectEvent, useRef } from 'react'
import { useToast } from '../../data/useToast.ts'

/**
 * Tells screen reader users the result of a click or a long task each time `state` changes, because
 * screen readers ignore a notice that already contains its text when it appears. The first known
 * state isn't announced.
 */
export function useAnnounceChange(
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
