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
import { getLatestStudio } from './latestStudio.ts'

/**
 * Sends a document to the service and applies the response. If the last save got no response, the
 * same document is sent with the same request ID. Returns the message to display.
 */
export async function sendDesignSave(
  studio: StudioCore,
  document: CreativeDocument,
): Promise<string> {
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
