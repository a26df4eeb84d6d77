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
import type { OpenDesign, SavedDesign } from './designState.ts'
import { offerToRestoreDesign } from './offerToRestoreDesign.tsx'
import { runExclusive } from './runExclusive.ts'

/**
 * The current studio (the state of the Creatives panel) of each user, by `scope`. A response may
 * arrive after the panel was closed and reopened, which creates a new studio.
 */
const openStudios = new Map<string, StudioCore>()

/**
 * Registers the state of a newly opened Creatives panel (`studio`), so that responses are applied
 * to it. If the panel was closed before the response to a save arrived, returns the design that was
 * open then.
 */
export function registerStudioAndGetPendingDesign(studio: StudioCore): OpenDesign | null {
  const previousState = openStudios.get(studio.scope)?.design.getState()
  openStudios.set(studio.scope, studio)
  return previousState?.dirty && previousState.unanswered ? previousState : null
}

/** Saves the open design as a new version. Changes that are made during the save stay unsaved. */
export async function saveDesign(studio: StudioCore): Promise<boolean> {
  studio.design.endGesture()
  const { dirty, readOnly } = studio.design.getState()
  if (!dirty || readOnly) return false
  const wasBusyWhenClicked = studio.isBusy('Designs')
  return studio.save('Designs', async () => {
    const { saved } = studio.design.getState()
    const latestStudio = getLatestStudio(studio)
    if (latestStudio !== studio) {
      // The panel was reopened while this save was waiting. Save the design there, unless another
      // one is open now. A design that was never saved has no ID to compare.
      const isSameDesign = !saved || latestStudio.design.getState().saved?.id === saved.id
      return isSameDesign ? saveDesign(latestStudio) : true
    }
    const isSaved = await saveOpenDesign(studio)
    // Saving a design ends the offer to replace one of its pictures with generated artwork. Keep the
    // offer if the user clicked "Save" before the artwork was ready, and so had no chance to use it.
    if (isSaved && wasBusyWhenClicked) updateArtworkTargetAfterSave(studio, saved)
    return isSaved
  })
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

/**
 * Returns the studio where the design is open now. It is a new one if the user has closed and
 * reopened the panel.
 */
const getLatestStudio = (studio: StudioCore) => openStudios.get(studio.scope) ?? studio

async function saveOpenDesign(studio: StudioCore): Promise<boolean> {
  const { design, toast } = studio
  design.endGesture()
  const { document, saved, dirty } = design.getState()
  if (!document || !dirty) return true
  let isSaved = false
  await runExclusive(studio, async (isCurrent) => {
    try {
      // The response to an earlier save was lost. Repeat that request first, or else a new design
      // could be created twice.
      const { unanswered } = design.getState()
      if (unanswered && !sameJsonContent(unanswered.document, document))
        await sendDesignSave(studio, unanswered.document)
      // The user may have closed the design in the meantime.
      const message = isCurrent() ? await sendDesignSave(studio, document) : null
      isSaved = message !== null
      emitResourceChanged(['creatives'])
      if (message !== null && isCurrent()) toast(message)
    } catch (failure) {
      if (!isCurrent())
        return getLatestStudio(studio).toast(
          `“${document.title}” may not have been saved. ${getErrorMessage(failure)}`,
          'error',
        )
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

async function sendDesignSave(studio: StudioCore, document: CreativeDocument): Promise<string> {
  const { saved, unanswered } = studio.design.getState()
  const isRepeated = unanswered && sameJsonContent(unanswered.document, document)
  const saveRequest = isRepeated ? unanswered : { document, request: createUuid() }
  const findStudioAwaitingSaveResponse = () => {
    const latestStudio = getLatestStudio(studio)
    return latestStudio.design.getState().unanswered === saveRequest ? latestStudio : null
  }
  studio.design.setUnanswered(saveRequest)
  try {
    const response = readSaveResponse(
      await creativesApi(saved ? path`designs/${saved.id}` : 'designs', {
        document,
        editor_version: EDITOR_VERSION,
        ...(saved && { expected_revision: saved.revision }),
        client_request_id: saveRequest.request,
      }),
    )
    showSavedDesignInLists(response.design)
    const waitingStudio = findStudioAwaitingSaveResponse()
    if (waitingStudio) applySaveResponse(waitingStudio, response.design, document)
    if (waitingStudio !== studio) waitingStudio?.toast(response.message)
    return response.message
  } catch (failure) {
    if (!isRequestOutcomeUnknown(failure))
      findStudioAwaitingSaveResponse()?.design.setUnanswered(null)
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
  design.setUnanswered(null)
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
      design.updateSaved(latestDesign)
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
