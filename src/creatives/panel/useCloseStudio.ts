import { use, useEffect } from 'react'
import {
  createUnsavedInputState,
  UnsavedInputContext,
  type UnsavedInputTracker,
} from '../../kit/context/index.ts'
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
    if (save) leaveAfterBrandKitSave(core, save, unsavedInput, confirmAndClose)
    else confirmAndClose()
  }

  function confirmAndClose() {
    // The user may have chosen not to wait for the save of a brand kit. It continues in the
    // background, and so does work that still needs its text. Don't discard anything then.
    if (isSavingBrandKit(core) || hasOnlyTextOfRunningWork()) return onClose()
    if (hasUnsavedChanges() && !confirmAction('Discard unsaved changes in Creatives?')) return
    unsavedInput.discard()
    core.discard()
    onClose()
  }

  const hasUnsavedChanges = () =>
    core.isUnsaved() ||
    unsavedInput.isDirty() ||
    // The text that describes changes to a mockup is kept until the new version has been generated.
    // It doesn't count as unsaved while that work, which has the same name as the text, is running.
    !core.getState().keptTextNames.every(isWorkRunning)

  const hasOnlyTextOfRunningWork = () =>
    core.getState().keptTextNames.length > 0 && !hasUnsavedChanges()

  return closeStudio
}

const isSavingBrandKit = (core: StudioCore) => core.getPendingSave('Brand kits') !== null

/**
 * Calls `onLeave` once the brand kit has been saved, or when the user chooses not to wait any
 * longer. If the save fails, the panel stays open.
 */
function leaveAfterBrandKitSave(
  core: StudioCore,
  save: Promise<boolean>,
  { pendingLeave }: UnsavedInputTracker,
  onLeave: () => void,
) {
  // `pendingLeave` waits for forms. Brand kits are saved by the studio and not by a form, so
  // describe their save as that of a form.
  const isSaving = () => isSavingBrandKit(core)
  const brandKitForm = createUnsavedInputState({ isDirty: isSaving, delaysLeaving: isSaving })
  pendingLeave.wait([brandKitForm], onLeave)
  void save.then((hasWorked) => pendingLeave.handleSaveEnd(brandKitForm, hasWorked))
}
