import type { StudioCore } from '../../panel/createStudioCore.ts'
import { updatePictureToReplaceAfterSave } from '../tasks/artwork/generatedArtwork.ts'
import { getLatestStudio } from '../../panel/latestStudio.ts'
import { runExclusive } from './runExclusive.ts'
import {
  offerToRestoreIfArchived,
  reloadDesignAfterConflict,
  showErrorInLatestPanel,
} from './saveFailures.ts'
import { sendDesignSave } from './sendDesignSave.ts'

/**
 * Saves the open design as a new version. If another action is running, the save waits until it has
 * ended. Changes that are made during the save stay unsaved.
 *
 * Returns whether the design was saved. If there are no changes to save, returns true.
 */
export async function saveDesign(studio: StudioCore): Promise<boolean> {
  studio.design.endGesture()
  const { dirty, readOnly } = studio.design.getState()
  if (!dirty) return true
  if (readOnly) return false
  const hasToWait = studio.isBusy('Designs')
  return studio.getSaveQueue('Designs').enqueue(async () => {
    // The user may have closed and reopened the panel while the save was waiting.
    const latestStudio = getLatestStudio(studio)
    if (latestStudio !== studio) return saveInReopenedPanel(studio, latestStudio)

    const { saved: previouslySaved } = studio.design.getState()
    const isSaved = await saveChanges(studio)
    // The action that has just ended may have generated artwork. It can only replace the original
    // picture in the revision for which it was requested, and this save has created a new one.
    if (isSaved && hasToWait) updatePictureToReplaceAfterSave(studio, previouslySaved)
    return isSaved
  })
}

/** Saves the design in the reopened panel, whose new studio has recovered the unsaved changes. */
async function saveInReopenedPanel(
  closedStudio: StudioCore,
  latestStudio: StudioCore,
): Promise<boolean> {
  const { saved } = closedStudio.design.getState()
  // A design that was never saved has no ID to compare.
  const isSameDesign = !saved || latestStudio.design.getState().saved?.id === saved.id
  // If another design is open now, there is nothing left to save.
  return isSameDesign ? saveDesign(latestStudio) : true
}

/** Saves the design if it still has changes, and blocks other actions in the meantime. */
async function saveChanges(studio: StudioCore): Promise<boolean> {
  const { design } = studio
  // The user may have started another gesture while the save was waiting.
  design.endGesture()
  const { document, saved, dirty } = design.getState()
  // The changes may have been undone in the meantime.
  if (!document || !dirty) return true
  const isSaved = await runExclusive(studio, async (hasUserLeft) => {
    try {
      return await sendDesignSave(studio, document, hasUserLeft)
    } catch (failure) {
      if (hasUserLeft()) {
        showErrorInLatestPanel(studio, document.title, failure)
        return false
      }
      await reloadDesignAfterConflict(studio, saved, failure)
      // `runExclusive` shows this error.
      throw failure
    }
  })
  if (!isSaved) offerToRestoreIfArchived(studio, document.title)
  return isSaved
}
