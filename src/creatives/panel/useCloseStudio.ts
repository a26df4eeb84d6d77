import { use, useEffect } from 'react'
import { UnsavedInputContext } from '../../kit/context/index.ts'
import { isWorkRunning } from '../../kit/data/index.ts'
import { confirmAction } from '../../kit/ui/index.ts'
import type { StudioCore } from './createStudioCore.ts'
import { leaveAfterSave } from './leaveAfterSave.ts'
import type { TabKey } from './tabs.ts'

/**
 * Returns the function for the "×" button of the Creatives panel. It waits for a pending save of a
 * brand kit, and asks before it discards unsaved changes.
 */
export function useCloseStudio(core: StudioCore, tab: TabKey, onClose: () => void): () => void {
  const unsavedInput = use(UnsavedInputContext)
  // If the user clicks "×" during a save, the panel closes once the save has ended, unless the user
  // switches to another tab in the meantime. If the panel is already hidden, `pendingLeave` reopens
  // it after a save, so don't cancel it then.
  useEffect(() => {
    if (unsavedInput.isOpen()) unsavedInput.pendingLeave.cancel()
  }, [unsavedInput, tab])

  // Only brand kits can have a pending save when the user clicks "×", because the button is disabled
  // during all other saves.
  const getBrandKitSave = () => core.getPendingSave('Brand kits')
  const isSavingBrandKit = () => getBrandKitSave() !== null

  function closeStudio() {
    const save = getBrandKitSave()
    if (save)
      leaveAfterSave(unsavedInput, { save, isSaving: isSavingBrandKit, onLeave: confirmAndClose })
    else confirmAndClose()
  }

  function confirmAndClose() {
    // The user hasn't waited for the save. It continues in the background, so keep everything.
    if (isSavingBrandKit()) return onClose()
    if (hasUnsavedChanges()) {
      if (!confirmAction('Discard unsaved changes in Creatives?')) return
    } else if (core.getState().keptTextNames.length > 0) {
      // The only text that is left belongs to running work, which still needs it.
      return onClose()
    }
    // Even without unsaved changes, this closes the open design.
    unsavedInput.discard()
    core.discard()
    onClose()
  }

  const hasUnsavedChanges = () =>
    core.isUnsaved() || unsavedInput.isDirty() || hasTextWithoutRunningWork(core)

  return closeStudio
}

/**
 * Returns whether a text field contains text that would be lost. The description of changes to a
 * mockup doesn't count while the new version is being generated: it is kept until that has worked.
 */
const hasTextWithoutRunningWork = (core: StudioCore): boolean =>
  // Running work has the same name as the text that it needs.
  !core.getState().keptTextNames.every(isWorkRunning)
