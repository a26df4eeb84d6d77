import { useEffect, useRef } from 'react'
import { useStableCallback } from './useStableCallback.ts'

/**
 * Handles a click that comes while something is still running, as soon as that has finished and is
 * rendered:
 *
 *     const pressNext = useQueuedClick<'save'>(isSaving, () => void save())
 *
 * Only the last click counts. `null` cancels it.
 */
export function useQueuedClick<Press>(
  isBusy: boolean,
  handle: (pressed: Press) => void,
): (pressed: Press | null) => void {
  const queued = useRef<Press | null>(null)
  const handleQueued = useStableCallback(() => {
    const pressed = queued.current
    queued.current = null
    if (pressed !== null) handle(pressed)
  })
  useEffect(() => {
    if (!isBusy) handleQueued()
  }, [isBusy, handleQueued])
  return useStableCallback((pressed) => void (queued.current = pressed))
}
