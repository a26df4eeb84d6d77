import { use, useEffect } from 'react'
import { createUnsavedInputState, UnsavedInputContext } from '../../kit/context/index.ts'
import { isWorkRunning } from '../../kit/data/index.ts'
import { confirmAction } from '../../kit/ui/index.ts'
import type { StudioCore } from './createStudioCore.ts'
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

  function closeStudio() {
    // Only brand kits can have a pending save here, because the "×" button is disabled during all
    // other saves.
    const save = core.getPendingSave('Brand kits')
    if (!save) return confirmAndClose()
    const isSavingBrandKit = () => core.getPendingSave('Brand kits') !== null
    const kit = createUnsavedInputState({
      isDirty: isSavingBrandKit,
      isSaving: isSavingBrandKit,
      delaysLeaving: isSavingBrandKit,
    })
    unsavedInput.pendingLeave.wait([kit], confirmAndClose)
    void save.then((hasWorked) => unsavedInput.pendingLeave.handleSaveEnd(kit, hasWorked))
  }

  function confirmAndClose() {
    // A pending save of a brand kit continues in the background.
    if (core.getPendingSave('Brand kits')) return onClose()
    const { keptTextNames } = core.getState()
    const isUnsaved =
      core.isUnsaved() || !keptTextNames.every(isWorkRunning) || unsavedInput.isDirty()
    // Text that describes changes to a mockup is kept until the new version has been generated.
    const hasOnlyTextOfRunningWork = keptTextNames.length > 0 && !isUnsaved
    if (hasOnlyTextOfRunningWork) return onClose()
    if (isUnsaved && !confirmAction('Discard unsaved changes in Creatives?')) return
    unsavedInput.discard()
    core.discard()
    onClose()
  }

  return closeStudio
}
