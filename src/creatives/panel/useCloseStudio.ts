import { use, useEffect } from 'react'
import { UnsavedInputContext, type UnsavedInputTracker } from '../../kit/context/index.ts'
import { confirmAction } from '../../kit/ui/index.ts'
import type { StudioCore } from './createStudioCore.ts'
import { leaveAfterSave } from './leaveAfterSave.ts'
import type { TabKey } from './tabs.ts'

/**
 * Returns the function for the "×" button of the Creatives panel. It waits for a pending save of a
 * brand kit, and asks before it discards unsaved changes.
 */
export function useCloseStudio(studio: StudioCore, tab: TabKey, onClose: () => void): () => void {
  const unsavedInput = use(UnsavedInputContext)
  useStayAfterTabChange(unsavedInput, tab)

  // Only brand kits can have a pending save when the user clicks "×", because the button is
  // disabled during all other saves.
  const isSavingBrandKit = () => studio.getSaveQueue('Brand kits').hasPendingSaves()

  function closeStudio() {
    const save = studio.getSaveQueue('Brand kits').getPendingSaves()
    if (save)
      leaveAfterSave(unsavedInput, { save, isSaving: isSavingBrandKit, onLeave: confirmAndClose })
    else confirmAndClose()
  }

  function confirmAndClose() {
    // If a save is still pending, the user has chosen not to wait for it. It needs the brand kit,
    // so don't discard anything.
    if (isSavingBrandKit()) return onClose()

    const { keptTexts } = studio
    const isUnsaved =
      studio.isUnsaved() || unsavedInput.hasUnsavedInput() || keptTexts.hasUnsentText()
    if (isUnsaved && !confirmAction('Discard unsaved changes in Creatives?')) return

    // Without unsaved changes, the user hasn't agreed to discard anything, so keep text that was sent.
    const keepsSentText = !isUnsaved && keptTexts.hasSentText()
    if (!keepsSentText) {
      // Even without unsaved changes, this closes the open design.
      unsavedInput.discardUnsaved()
      studio.discard()
    }
    onClose()
  }

  return closeStudio
}

/**
 * If the user clicks "×" during a save, the panel closes once the save has ended. This keeps it
 * open if the user switches to another tab in the meantime.
 */
function useStayAfterTabChange(unsavedInput: UnsavedInputTracker, tab: TabKey): void {
  useEffect(() => {
    // If the panel is already hidden, `pendingLeave` reopens it after a save, so don't cancel it.
    if (unsavedInput.isOpen()) unsavedInput.pendingLeave.cancel()
  }, [unsavedInput, tab])
}
