import { reloadAfterNotFoundOrConflict } from '../../../kit/data/shownLists.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { id as readId, optional, object, text, type Read } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import { createSuccessCheck } from '../../api.ts'
import type { ShotEdit, StillPreview } from '../edits.ts'
import type { VideoStudioCore } from '../studio/createVideoStudio.ts'
import { buildStillPreviewRequest } from './shotRequests.ts'

const readStill = object({ status: text, file_id: optional(readId), message: text })

type StillResponse = Read<typeof readStill>

/** The name under which the ID of the last request is stored. */
const REQUEST_NAME = 'still'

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
  const requestId = studio.requestIds.getId(REQUEST_NAME, contentForRequestId)
  studio.setState({ stillPreview: { ...NO_RESULT, requestId, pendingSince: Date.now() } })
  try {
    const response = await studio.requestIds.send(
      REQUEST_NAME,
      contentForRequestId,
      (client_request_id) => sendRequestOrLoadStatus(studio, { ...request, client_request_id }),
    )
    applyStillStatus(studio, requestId, response)
  } catch (failure) {
    await reloadAfterNotFoundOrConflict(failure)
    const error =
      getErrorMessage(failure) || 'No still preview request was verified. The video is unchanged.'
    // Ignore the error if the user has closed the editor or requested another image since.
    if (studio.getState().stillPreview?.requestId === requestId) endWithError(studio, error)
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
      isSuccess: createSuccessCheck('status'),
      read: readStill,
    })
  } catch (failure) {
    // The response may have been lost, so check whether the image is being generated.
    const response = await loadStillStatus(studio, request.client_request_id).catch(() => null)
    if (!response) throw failure
    return response
  }
}

const loadStillStatus = (studio: VideoStudioCore, requestId: string, signal?: AbortSignal) =>
  studio.request(path`videos/shot-still/${requestId}`, null, {
    isSuccess: createSuccessCheck('status'),
    read: readStill,
    ...(signal && { signal }),
  })

/**
 * Loads the status of the requested preview image for `usePoll`, and shows it to the user. If that
 * fails, the error is also thrown, so that `usePoll` notices it and calls
 * `stopWaitingForStillPreview` after a minute.
 */
export async function refreshStillPreviewStatus(
  studio: VideoStudioCore,
  signal: AbortSignal,
): Promise<void> {
  const { stillPreview } = studio.getState()
  if (!stillPreview?.pendingSince) return
  const { requestId } = stillPreview
  try {
    applyStillStatus(studio, requestId, await loadStillStatus(studio, requestId, signal))
  } catch (failure) {
    const latest = studio.getState().stillPreview
    if (latest?.requestId === requestId && !signal.aborted) {
      const failures = latest.failures + 1
      changeStillPreview(studio, {
        failures,
        error: failures < MAX_SILENT_FAILURES ? latest.error : STATUS_UNAVAILABLE,
      })
    }
    throw failure
  }
}

const MAX_SILENT_FAILURES = 3
const STATUS_UNAVAILABLE =
  'The status check is unavailable. This same request is still being tracked; no second image request was sent.'

/** Unlocks the editor, so that the user can retry the same request. */
export function stopWaitingForStillPreview(studio: VideoStudioCore): void {
  if (studio.getState().stillPreview?.pendingSince)
    endWithError(
      studio,
      'We can’t check on this image right now. To request the same image again, choose “Generate still preview” without changing anything.',
    )
}

/** Applies a response from the service, unless it belongs to an earlier still image. */
function applyStillStatus(
  studio: VideoStudioCore,
  requestId: string,
  { status, file_id, message }: StillResponse,
): void {
  const { stillPreview } = studio.getState()
  // Ignore late responses: once the still exists, its status can't change anymore.
  if (stillPreview?.requestId !== requestId || stillPreview.fileId !== null) return
  switch (status) {
    case 'completed':
      if (!file_id) return
      studio.requestIds.release(REQUEST_NAME)
      changeStillPreview(studio, {
        pendingSince: null,
        fileId: file_id,
        message,
        error: '',
        failures: 0,
      })
      return
    case 'failed':
    case 'uncertain': {
      const reason = message || 'The still preview did not complete. The video is unchanged.'
      studio.requestIds.release(REQUEST_NAME)
      endWithError(studio, status === 'uncertain' ? `${reason} ${CHECK_FILES_FIRST}` : reason)
      return
    }
    case 'delayed':
      changeStillPreview(studio, {
        failures: 0,
        error: message || 'The same image request is still being checked. No new request was sent.',
      })
      return
    default:
      changeStillPreview(studio, { failures: 0, error: '' })
  }
}

const CHECK_FILES_FIRST =
  'If you click Generate again, that starts a separate image request; first check My Files for the previous result.'

const endWithError = (studio: VideoStudioCore, error: string): void =>
  changeStillPreview(studio, { pendingSince: null, error })

function changeStillPreview(studio: VideoStudioCore, update: Partial<StillPreview>): void {
  const { stillPreview } = studio.getState()
  if (stillPreview) studio.setState({ stillPreview: { ...stillPreview, ...update } })
}
