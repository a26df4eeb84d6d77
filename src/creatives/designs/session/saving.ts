import type { StudioCore } from '../../panel/createStudioCore.ts'
import { keepArtworkTargetAfterSave } from '../tasks/artwork/artworkReplacement.ts'
import { getLatestStudio } from './latestStudio.ts'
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
 *
 * During a save, the "×" button is disabled, but the user can still leave the panel by opening
 * another one. A panel that is reopened has a new `StudioCore`, which takes over:
 * `saveInReopenedPanel` handles this for a save that is still waiting, and `sendDesignSave` for a
 * request that was already sent.
 */
export async function saveDesign(studio: StudioCore): Promise<boolean> {
  studio.design.endGesture()
  const { dirty, readOnly } = studio.design.getState()
  if (!dirty) return true
  if (readOnly) return false
  const hasToWait = studio.isBusy('Designs')
  return studio.save('Designs', async () => {
    const latestStudio = getLatestStudio(studio)
    if (latestStudio !== studio) return saveInReopenedPanel(studio, latestStudio)
    const { saved: previouslySaved } = studio.design.getState()
    const isSaved = await saveNow(studio)
    // Artwork may have been generated while the save was waiting. Let the user still replace the
    // original picture with it.
    if (isSaved && hasToWait) keepArtworkTargetAfterSave(studio, previouslySaved)
    return isSaved
  })
}

/** Saves the design if the panel was reopened while the save was waiting for another action. */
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

/** Saves the design, and blocks other actions in the meantime. */
async function saveNow(studio: StudioCore): Promise<boolean> {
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
      if (!hasUserLeft()) {
        await reloadDesignAfterConflict(studio, saved, failure)
        // `runExclusive` shows this error.
        throw failure
      }
      showErrorInLatestPanel(studio, document.title, failure)
      return false
    }
  })
  if (!isSaved) offerToRestoreIfArchived(studio, document.title)
  return isSaved
}
