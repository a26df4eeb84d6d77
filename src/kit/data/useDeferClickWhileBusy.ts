import { useEffect, useRef } from 'react'
import { useStableCallback } from './useStableCallback.ts'

/**
 * Postpones a click during a running operation until that has finished and its result is rendered:
 *
 *     const queueClick = useDeferClickWhileBusy<'save'>(isSaving, () => void save())
 *
 * Only the last click counts. `queueClick(null)` cancels it.
 */
export function useDeferClickWhileBusy<Press>(
  isBusy: boolean,
  handle: (clicked: Press) => void,
): (clicked: Press | null) => void {
  const queued = useRef<Press | null>(null)
  const handleQueued = useStableCallback(() => {
    const clicked = queued.current
    queued.current = null
    if (clicked !== null) handle(clicked)
  })
  useEffect(() => {
    if (!isBusy) handleQueued()
  }, [isBusy, handleQueued])
  return useStableCallback((clicked) => void (queued.current = clicked))
}
