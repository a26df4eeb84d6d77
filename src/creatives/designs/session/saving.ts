import { emitResourceChanged } from '../../../kit/context/index.ts'
import { isNotFoundError, isConflictError } from '../../../lib/http.ts'
import { createUuid } from '../../../lib/ids.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { toObjectOrEmpty, toTextOrEmpty } from '../../../lib/read.ts'
import { isRequestOutcomeUnknown } from '../../../lib/retryIds.ts'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import { path } from '../../../lib/urls.ts'
import { creativesApi, EDITOR_VERSION } from '../../api.ts'
import { readDesign } from '../../document/readDesign.ts'
import type { CreativeDesign, CreativeDocument } from '../../document/records.ts'
import { mergeConcurrentChanges } from '../../items/mergeConcurrentChanges.ts'
import type { StudioCore } from '../../panel/createStudioCore.ts'
import { showSavedDesignInLists } from '../library/designListUpdates.ts'
import type { SavedDesign } from './designState.ts'
import { getLatestStudio } from './latestStudio.ts'
import { offerToRestoreDesign } from './offerToRestoreDesign.tsx'
import { runExclusive } from './runExclusive.ts'

/**
 * Saves the open design as a new version, as soon as no other action is running. Changes that are
 * made during the save stay unsaved.
 */
export async function saveDesign(studio: StudioCore): Promise<boolean> {
  studio.design.endGesture()
  const { dirty, readOnly } = studio.design.getState()
  if (!dirty || readOnly) return false
  const wasBusyWhenClicked = studio.isBusy('Designs')
  return studio.save('Designs', async () => {
    const latestStudio = getLatestStudio(studio)
    if (latestStudio !== studio) return saveInReopenedPanel(studio, latestStudio)
    const { saved } = studio.design.getState()
    const isSaved = await saveOpenDesign(studio)
    // Saving a design ends the offer to replace one of its pictures with generated artwork. Keep the
    // offer if the user clicked "Save" before the artwork was ready, and so had no chance to use it.
    if (isSaved && wasBusyWhenClicked) updateArtworkTargetAfterSave(studio, saved)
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

/**
 * Called after the design was saved. A generated picture can only replace its original in the
 * revision that it was requested for, so update that revision number.
 */
function updateArtworkTargetAfterSave(
  { artwork, design }: StudioCore,
  previouslySaved: SavedDesign | null,
): void {
  const { target } = artwork.getState()
  const { saved } = design.getState()
  if (
    target &&
    target.design === previouslySaved?.id &&
    target.revision === previouslySaved?.revision
  )
    artwork.setState({ target: { ...target, design: saved?.id, revision: saved?.revision } })
}

/** Saves the design now, blocks other actions in the meantime, and shows the result in a toast. */
async function saveOpenDesign(studio: StudioCore): Promise<boolean> {
  const { design, toast } = studio
  design.endGesture()
  const { document, saved, dirty } = design.getState()
  if (!document || !dirty) return true
  let isSaved = false
  await runExclusive(studio, async (isDesignStillOpen) => {
    try {
      // If the response to an earlier save was lost, repeat that request first. Otherwise, a new
      // design could be created twice.
      const { unansweredSave } = design.getState()
      if (unansweredSave && !sameJsonContent(unansweredSave.document, document))
        await sendDesignSave(studio, unansweredSave.document)
      // The user may have closed the design in the meantime.
      const successMessage = isDesignStillOpen() ? await sendDesignSave(studio, document) : null
      isSaved = successMessage !== null
      emitResourceChanged(['creatives'])
      if (successMessage !== null && isDesignStillOpen()) toast(successMessage)
    } catch (failure) {
      if (!isDesignStillOpen()) {
        // Errors that are thrown here are shown by the panel that started the save. It may have been
        // closed and reopened since, so show this one in the latest panel.
        const message = `“${document.title}” may not have been saved. ${getErrorMessage(failure)}`
        getLatestStudio(studio).toast(message, 'error')
        return
      }
      if (saved && (isConflictError(failure) || isNotFoundError(failure)))
        await reloadSavedDesign(studio, saved.id)
      throw failure
    }
  })
  const latestSaved = design.getState().saved
  if (!isSaved && latestSaved?.archived)
    offerToRestoreDesign(
      studio,
      { ...latestSaved, title: document.title },
      {
        message: 'This design has been archived. Restore it before you save your draft.',
        onRestored: () => reloadSavedDesign(studio, latestSaved.id),
      },
    )
  return isSaved
}

/**
 * Sends a document to the service and applies the response. If the last save got no response, the
 * same document is sent with the same request ID. Returns the message to display.
 */
async function sendDesignSave(studio: StudioCore, document: CreativeDocument): Promise<string> {
  const { saved, unansweredSave } = studio.design.getState()
  const isRepeated = unansweredSave && sameJsonContent(unansweredSave.document, document)
  const saveRequest = isRepeated ? unansweredSave : { document, requestId: createUuid() }
  // If the panel is closed and reopened during the save, the new panel takes over the request.
  const findStudioAwaitingResponse = () => {
    const latestStudio = getLatestStudio(studio)
    return latestStudio.design.getState().unansweredSave === saveRequest ? latestStudio : null
  }
  studio.design.setUnansweredSave(saveRequest)
  try {
    const response = readSaveResponse(
      await creativesApi(saved ? path`designs/${saved.id}` : 'designs', {
        document,
        editor_version: EDITOR_VERSION,
        ...(saved && { expected_revision: saved.revision }),
        client_request_id: saveRequest.requestId,
      }),
    )
    showSavedDesignInLists(response.design)
    const waitingStudio = findStudioAwaitingResponse()
    if (waitingStudio) applySaveResponse(waitingStudio, response.design, document)
    // The caller shows the message only in the panel that has started the save.
    if (waitingStudio !== studio) waitingStudio?.toast(response.message)
    return response.message
  } catch (failure) {
    if (!isRequestOutcomeUnknown(failure))
      findStudioAwaitingResponse()?.design.setUnansweredSave(null)
    throw failure
  }
}

/**
 * Reads the response to a save. Throws if it doesn't contain the design, because only that confirms
 * the save. If the user then clicks "Save" again, the same request is repeated.
 */
export function readSaveResponse(answer: object): { design: CreativeDesign; message: string } {
  const { design, message } = toObjectOrEmpty(answer)
  const savedDesign = readDesign(design)
  if (!savedDesign) throw new Error('The save could not be verified. Please try again.')
  return { design: savedDesign, message: toTextOrEmpty(message) }
}

function applySaveResponse(
  { design }: StudioCore,
  savedDesign: CreativeDesign,
  sentDocument: CreativeDocument,
): void {
  design.setUnansweredSave(null)
  const { document, saved } = design.getState()
  if (!document) return
  // If the service has stored the content unchanged, keep the same object to avoid re-renders.
  const isStoredUnchanged = sameJsonContent(savedDesign.document, sentDocument)
  const storedDocument = isStoredUnchanged ? sentDocument : savedDesign.document
  const revisions = savedDesign.revisions ?? saved?.revisions
  design.finishSave(
    { ...savedDesign, document: storedDocument, ...(revisions && { revisions }) },
    isStoredUnchanged ? document : mergeConcurrentChanges(document, sentDocument, storedDocument),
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

export async function loadDesign(id: number): Promise<CreativeDesign> {
  const design = readDesign(await creativesApi(path`designs/${id}`))
  if (!design) throw new Error('This design could not be opened. Please try again.')
  return design
}
