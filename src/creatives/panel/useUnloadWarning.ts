import { useEffect } from 'react'
import { warnBeforeUnload } from '../../kit/context/index.ts'
import type { StudioCore } from './createStudioCore.ts'

/**
 * If the panel is closed with unsaved changes, reopening it restores them, but closing the browser
 * tab would lose them. The browser therefore still warns before its tab is closed. This function
 * removes that warning.
 */
let stopDraftWarning = () => {}

/** Lets the browser warn before its tab is closed if that would lose unsaved changes. */
export function useUnloadWarning(core: StudioCore): void {
  useEffect(() => {
    stopDraftWarning()
    const stopWarning = warnBeforeUnload(core.isUnsaved)
    return () => {
      stopWarning()
      stopDraftWarning = warnBeforeUnload(core.hasUnsavedStoredDraft)
    }
  }, [core])
}
