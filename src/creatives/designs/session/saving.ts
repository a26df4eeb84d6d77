import { emitResourceChanged } from '../../../kit/context/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { isConflictError, isNotFoundError } from '../../../lib/http.ts'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import type { StudioCore } from '../../panel/createStudioCore.ts'
import { keepArtworkTargetAfterSave } from '../tasks/artwork/artworkGeneration.ts'
import { loadDesign } from './designRequests.ts'
import { getLatestStudio } from './latestStudio.ts'
import { offerToRestoreDesign } from './offerToRestoreDesign.tsx'
import { runExclusive } from './runExclusive.ts'
import { sendDesignSave } from './sendDesignSave.ts'

/**
 * Saves the open design as a new version. If another action is running, the save waits until it has
 * ended. Changes that are made during the save stay unsaved.
 *
 * During a save, the "×" button is disabled, but the user can still leave the panel by opening
 * another one. A panel that is reopened has a new `StudioCore`, which takes over:
 * `saveInReopenedPanel` handles this for a save that is still waiting, and `sendDesignSave` for a
 * request that was already sent.
 */
export async function saveDesign(studio: StudioCore): Promise<boolean> {
  studio.design.endGesture()
  const { dirty, readOnly } = studio.design.getState()
  if (!dirty || readOnly) return false
  const wasBusyWhenClicked = studio.isBusy('Designs')
  return studio.save('Designs', async () => {
    const latestStudio = getLatestStudio(studio)
    if (latestStudio !== studio) return saveInReopenedPanel(studio, latestStudio)
    const { saved: previouslySaved } = studio.design.getState()
    const isSaved = await saveDesignNow(studio)
    // Saving a design ends the offer to replace one of its pictures with generated artwork. Keep the
    // offer if the user clicked "Save" before the artwork was ready, and so had no chance to use it.
    if (isSaved && wasBusyWhenClicked) keepArtworkTargetAfterSave(studio, previouslySaved)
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
  // If another design is open now, there is nothing left to save. That isn't a failure.
  return isSameDesign ? saveDesign(latestStudio) : true
}

/** Saves the design without waiting, blocks other actions in the meantime, and shows the result. */
async function saveDesignNow(studio: StudioCore): Promise<boolean> {
  const { design, toast } = studio
  // The user may have started another gesture while the save was waiting.
  design.endGesture()
  const { document, saved, dirty, unansweredSave } = design.getState()
  // The changes may have been undone in the meantime.
  if (!document || !dirty) return true
  let isSaved = false
  await runExclusive(studio, async (isDesignStillOpen) => {
    try {
      // If the response to an earlier save was lost, repeat that request first. Otherwise, a new
      // design could be created twice.
      if (unansweredSave && !sameJsonContent(unansweredSave.document, document)) {
        await sendDesignSave(studio, unansweredSave.document)
        if (!isDesignStillOpen()) return emitResourceChanged(['creatives'])
      }
      const successMessage = await sendDesignSave(studio, document)
      isSaved = true
      emitResourceChanged(['creatives'])
      if (isDesignStillOpen()) toast(successMessage)
    } catch (failure) {
      if (!isDesignStillOpen()) return showErrorInLatestPanel(studio, document.title, failure)
      if (saved && (isConflictError(failure) || isNotFoundError(failure)))
        await reloadSavedDesign(studio, saved.id)
      // `runExclusive` shows this error.
      throw failure
    }
  })
  if (!isSaved) offerToRestoreIfArchived(studio, document.title)
  return isSaved
}

/**
 * Shows an error after the design or the panel was closed. `runExclusive` would show it in the panel
 * that has started the save, but the user may have reopened the panel since.
 */
function showErrorInLatestPanel(studio: StudioCore, title: string, failure: unknown): void {
  const message = `“${title}” may not have been saved. ${getErrorMessage(failure)}`
  getLatestStudio(studio).toast(message, 'error')
}

/** Called after a failed save, because changes to an archived design can't be saved. */
function offerToRestoreIfArchived(studio: StudioCore, title: string): void {
  const { saved } = studio.design.getState()
  if (!saved?.archived) return
  offerToRestoreDesign(
    studio,
    { ...saved, title },
    {
      message: 'This design has been archived. Restore it before you save your draft.',
      onRestored: () => reloadSavedDesign(studio, saved.id),
    },
  )
}

/**
 * Loads the version of the design that someone else has saved in the meantime, and keeps the user's
 * unsaved changes. Saving them then creates a new version after theirs.
 */
async function reloadSavedDesign({ design }: StudioCore, id: number): Promise<void> {
  try {
    const latestDesign = await loadDesign(id)
    const { saved } = design.getState()
    // Ignore the response if a newer version was saved in the meantime.
    if (saved?.id === id && saved.revision <= latestDesign.revision)
      design.replaceSavedKeepingChanges(latestDesign)
  } catch {
    // Ignore this error: the user already sees why the save failed, and the next attempt to save
    // loads the design again.
  }
}
