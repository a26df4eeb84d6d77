import { useEffect, useRef } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'

/**
 * Saves each change of a setting immediately, even while an earlier change is still being saved.
 * `save` can call `isSettingShown` to find out whether the settings, which display errors, are
 * still open.
 */
export function useAutosave<Change>(
  save: (change: Change, isSettingShown: () => boolean) => Promise<unknown>,
) {
  const isMounted = useRef(false)
  useEffect(() => {
    isMounted.current = true
    return () => {
      isMounted.current = false
    }
  }, [])
  const { runAlways, busy, error, clearError } = useActionRunner()
  return {
    busy,
    error,
    clearError,
    change: (change: Change) => runAlways('change', () => save(change, () => isMounted.current)),
  }
}
