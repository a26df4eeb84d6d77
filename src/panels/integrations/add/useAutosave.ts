import { useEffect, useRef } from 'react'
import { useAction } from '../../../kit/data/index.ts'

/**
 * Saves each change of a setting immediately, even while an earlier one is still being saved.
 * Errors are displayed next to the settings. `isShown` returns whether the settings are still
 * displayed.
 */
export function useAutosave<Change>(
  save: (change: Change, isShown: () => boolean) => Promise<unknown>,
) {
  const isMounted = useRef(false)
  useEffect(() => {
    isMounted.current = true
    return () => {
      isMounted.current = false
    }
  }, [])
  const { runAlways, busy, error, clearError } = useAction()
  return {
    busy,
    error,
    clearError,
    change: (change: Change) => runAlways('change', () => save(change, () => isMounted.current)),
  }
}
