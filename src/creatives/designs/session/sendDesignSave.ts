import { emitResourceChanged } from '../../../kit/context/index.ts'
import { createUuid } from '../../../lib/ids.ts'
import { isRequestOutcomeUnknown } from '../../../lib/retryIds.ts'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import { path } from '../../../lib/urls.ts'
import { creativesApi, EDITOR_VERSION } from '../../api.ts'
import type { CreativeDesign, CreativeDocument } from '../../document/records.ts'
import { mergeConcurrentChanges } from '../../items/mergeConcurrentChanges.ts'
import type { StudioCore } from '../../panel/createStudioCore.ts'
import { showSavedDesignInLists } from '../library/designListUpdates.ts'
import { readSaveResponse } from './designRequests.ts'
import type { DesignSession } from './createDesignSession.ts'
import type { SaveRequest } from './designState.ts'
import { getLatestStudio } from '../../panel/latestStudio.ts'

/**
 * Sends the changed document to the service. Updates the open design with the response, and shows
 * its message. Returns whether the document was saved.
 */
export async function sendDesignSave(
  studio: StudioCore,
  document: CreativeDocument,
  hasUserLeft: () => boolean,
): Promise<boolean> {
  const { unansweredSave } = studio.design.getState()
  const isRetry = unansweredSave !== null && sameJsonContent(unansweredSave.document, document)
  if (unansweredSave && !isRetry) {
    // The service may have stored the earlier content, although its response was lost. Repeat that
    // request before sending the new content. Otherwise, a new design could be created twice. Don't
    // show the message yet, because the new content isn't saved.
    await sendSaveRequest(studio, unansweredSave)
    // If the design was closed in the meantime, don't send the new content.
    if (hasUserLeft()) {
      emitResourceChanged(['creatives'])
      return false
    }
  }
  const saveRequest = isRetry ? unansweredSave : { document, requestId: createUuid() }
  const message = await sendSaveRequest(studio, saveRequest)
  emitResourceChanged(['creatives'])
  if (message !== null && !hasUserLeft()) studio.toast(message)
  return true
}

/**
 * Sends one request, and updates the open design with the response. Returns the service's message, or
 * null if the user has reopened the panel. The message is then shown there.
 *
 * Until there is a response, the design keeps the request as its `unansweredSave`. If the user
 * closes and reopens the panel in the meantime, the new panel takes over the design with this
 * request, and gets the response:
 *
 * save → close the panel → reopen it → response: the reopened panel shows "Design saved."
 */
async function sendSaveRequest(
  studio: StudioCore,
  saveRequest: SaveRequest,
): Promise<string | null> {
  const { saved } = studio.design.getState()
  const { document, requestId } = saveRequest
  studio.design.setUnansweredSave(saveRequest)
  try {
    const { design: savedDesign, message } = readSaveResponse(
      await creativesApi(saved ? path`designs/${saved.id}` : 'designs', {
        document,
        editor_version: EDITOR_VERSION,
        ...(saved && { expected_revision: saved.revision }),
        client_request_id: requestId,
      }),
    )
    showSavedDesignInLists(savedDesign)
    const latestStudio = getLatestStudio(studio)
    const isDesignStillOpen = isWaitingForResponse(latestStudio, saveRequest)
    if (isDesignStillOpen) applySaveResponse(latestStudio.design, savedDesign, document)
    if (latestStudio === studio) return message
    if (isDesignStillOpen) latestStudio.toast(message)
    return null
  } catch (failure) {
    const latestStudio = getLatestStudio(studio)
    if (!isRequestOutcomeUnknown(failure) && isWaitingForResponse(latestStudio, saveRequest))
      latestStudio.design.setUnansweredSave(null)
    throw failure
  }
}

/** Returns false if the design was closed, or if another one was opened since the request. */
const isWaitingForResponse = ({ design }: StudioCore, saveRequest: SaveRequest): boolean =>
  design.getState().unansweredSave === saveRequest

function applySaveResponse(
  design: DesignSession,
  savedDesign: CreativeDesign,
  sentDocument: CreativeDocument,
): void {
  design.setUnansweredSave(null)
  const { document, saved } = design.getState()
  if (!document) return
  // If the service has stored the content unchanged, keep the same object to avoid re-renders.
  const isStoredUnchanged = sameJsonContent(savedDesign.document, sentDocument)
  const storedDocument = isStoredUnchanged ? sentDocument : savedDesign.document
  // Not every response contains the list of versions. If it's missing, keep the loaded one.
  const revisions = savedDesign.revisions ?? saved?.revisions
  design.updateSavedDesignAndDocument(
    { ...savedDesign, document: storedDocument, ...(revisions && { revisions }) },
    isStoredUnchanged ? document : mergeConcurrentChanges(document, sentDocument, storedDocument),
  )
}
