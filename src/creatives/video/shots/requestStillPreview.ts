import { reloadAfterNotFoundOrConflict } from '../../../kit/data/shownLists.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import type { ShotEdit } from '../edits.ts'
import type { VideoStudioCore } from '../studio/createVideoStudio.ts'
import { buildStillPreviewRequest } from './shotRequests.ts'
import {
  applyStillStatus,
  endStillPreviewWithError,
  loadStillStatus,
  STILL_REQUEST_NAME,
  STILL_RESPONSE_OPTIONS,
  type StillResponse,
} from './stillPreviewStatus.ts'

/**
 * Generates a still image that previews the edited shot. Generated images cost money, so a retry
 * has to use the same request ID until the result is known or the inputs change.
 */
export async function requestStillPreview(studio: VideoStudioCore): Promise<void> {
  const { shotEdit, stillPreview } = studio.getState()
  if (!shotEdit || stillPreview?.pendingSince) return
  const request = buildRequestOrShowError(studio, shotEdit.current)
  if (!request) return
  // Saving the brief changes its revision, but not the image.
  const { expected_revision: _, ...contentForRequestId } = request
  // `send` uses the same ID below. Store it first, so that the status can already be checked.
  const requestId = studio.requestIds.getId(STILL_REQUEST_NAME, contentForRequestId)
  studio.setState({ stillPreview: { ...NO_RESULT, requestId, pendingSince: Date.now() } })
  try {
    const response = await studio.requestIds.send(
      STILL_REQUEST_NAME,
      contentForRequestId,
      (client_request_id) => sendRequestOrLoadStatus(studio, { ...request, client_request_id }),
    )
    applyStillStatus(studio, requestId, response)
  } catch (failure) {
    await reloadAfterNotFoundOrConflict(failure)
    const error =
      getErrorMessage(failure) || 'No still preview request was verified. The video is unchanged.'
    // Ignore the error if the user has closed the editor or requested another image since.
    if (studio.getState().stillPreview?.requestId === requestId)
      endStillPreviewWithError(studio, error)
  }
}

const NO_RESULT = { fileId: null, message: '', error: '', failures: 0, referenceMode: null }

type StillRequest = ReturnType<typeof buildStillPreviewRequest>

function buildRequestOrShowError(studio: VideoStudioCore, edit: ShotEdit): StillRequest | null {
  try {
    return buildStillPreviewRequest(studio, edit)
  } catch (failure) {
    const error = getErrorMessage(failure)
    studio.setState({ stillPreview: { ...NO_RESULT, requestId: '', pendingSince: null, error } })
    return null
  }
}

async function sendRequestOrLoadStatus(
  studio: VideoStudioCore,
  request: StillRequest & { client_request_id: string },
): Promise<StillResponse> {
  try {
    return await studio.request('videos/shot-still', request, {
      takesLong: true,
      ...STILL_RESPONSE_OPTIONS,
    })
  } catch (failure) {
    // The response may have been lost, so check whether the image is being generated.
    const response = await loadStillStatus(studio, request.client_request_id).catch(() => null)
    if (!response) throw failure
    return response
  }
}
