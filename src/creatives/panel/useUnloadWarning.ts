import { useEffect } from 'react'
import { warnBeforeUnload } from '../../kit/context/index.ts'
import type { StudioCore } from './createStudioCore.ts'

/** Stops the warning that remains after the panel was closed with unsaved changes. */
let stopDraftWarning = () => {}

/** Lets the browser warn before its tab is closed if that would lose unsaved changes. */
export function useUnloadWarning(core: StudioCore): void {
  useEffect(() => {
    stopDraftWarning()
    const stopWarning = warnBeforeUnload(core.isUnsaved)
    return () => {
      stopWarning()
      // Reopening the panel restores unsaved changes, but closing the browser tab would lose them.
      stopDraftWarning = warnBeforeUnload(core.hasDraftsOnlyInThisBrowserTab)
    }
  }, [core])
}
