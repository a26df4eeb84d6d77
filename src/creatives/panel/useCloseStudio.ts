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
    if (save) closeAfterSave(save)
    else confirmAndClose()
  }

  function closeAfterSave(save: Promise<boolean>) {
    // `pendingLeave` waits for forms. Brand kits are saved by the studio and not by a form, so
    // describe their save as that of a form.
    const isSaving = () => core.getPendingSave('Brand kits') !== null
    const brandKitForm = createUnsavedInputState({ isDirty: isSaving, delaysLeaving: isSaving })
    unsavedInput.pendingLeave.wait([brandKitForm], confirmAndClose)
    void save.then((hasWorked) => unsavedInput.pendingLeave.handleSaveEnd(brandKitForm, hasWorked))
  }

  function confirmAndClose() {
    // The user has chosen not to wait for the save of a brand kit. It continues in the background.
    if (core.getPendingSave('Brand kits')) return onClose()
    if (hasUnsavedChanges()) {
      if (!confirmAction('Discard unsaved changes in Creatives?')) return
    } else if (core.getState().keptTextNames.length > 0) {
      // All remaining text belongs to running work, so don't discard it.
      return onClose()
    }
    unsavedInput.discard()
    core.discard()
    onClose()
  }

  const hasUnsavedChanges = () =>
    core.isUnsaved() ||
    unsavedInput.isDirty() ||
    // Text that describes changes to a mockup is kept until the new version has been generated. It
    // doesn't count as unsaved while that is running.
    !core.getState().keptTextNames.every(isWorkRunning)

  return closeStudio
}
