import { useEffect, useRef } from 'react'
import { useAction } from '../../../kit/data/index.ts'

/**
 * For settings that hold at once: each change is saved, also while the one before is on its way. What
 * went wrong stands with them; `isShown` tells whether they are still there by then.
 */
export function useSettings<Change>(
  save: (change: Change, isShown: () => boolean) => Promise<unknown>,
) {
  const shown = useRef(false)
  useEffect(() => {
    shown.current = true
    return () => {
      shown.current = false
    }
  }, [])
  const { runAlways, busy, error, clearError } = useAction()
  return {
    busy,
    error,
    clearError,
    change: (change: Change) => runAlways('change', () => save(change, () => shown.current)),
  }
}
