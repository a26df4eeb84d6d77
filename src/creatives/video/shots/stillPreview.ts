import { reloadAfterNotFoundOrConflict } from '../../../kit/data/shownLists.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { id as readId, optional, object, text, type Read } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import { createSuccessCheck } from '../../api.ts'
import { createRequestIdStore } from '../../requestIds.ts'
import type { StillPreview } from '../edits.ts'
import type { VideoStudioCore } from '../studio/createVideoStudio.ts'
import { buildStillPreviewRequest } from './shotRequests.ts'

const readStill = object({ status: text, file_id: optional(readId), message: text })

type StillStatus = Read<typeof readStill>

const SLOT = 'still'

const createStillRequestIdStore = ({ scope, storage: store }: VideoStudioCore) =>
  createRequestIdStore(scope, { store })

/**
 * Generates a still image that previews the edited shot. Generated images cost money, so a retry
 * has to use the same request ID until the result is known or the inputs change.
 */
export async function requestStillPreview(studio: VideoStudioCore): Promise<void> {
  const { shotEdit, still: previousStill } = studio.getState()
  if (!shotEdit || previousStill?.requestedAt) return
  let requestId = ''
  try {
    const request = buildStillPreviewRequest(studio, shotEdit.current)
    const { expected_revision: _, ...content } = request
    const ids = createStillRequestIdStore(studio)
    requestId = ids.getId(SLOT, content)
    studio.set({ still: { ...EMPTY_STILL, id: requestId, requestedAt: Date.now() } })
    const status = await ids.send(SLOT, content, async (client_request_id) => {
      try {
        return await studio.request(
          'videos/shot-still',
          { ...request, client_request_id },
          { takesLong: true, isSuccess: createSuccessCheck('status'), read: readStill },
        )
      } catch (failure) {
        // The response may have been lost, so check whether the still is being generated before
        // reporting an error.
        return await loadStillImageStatus(studio, requestId).catch(() => Promise.reject(failure))
      }
    })
    applyStillStatus(studio, requestId, status)
  } catch (failure) {
    await reloadAfterNotFoundOrConflict(failure)
    const error =
      getErrorMessage(failure) || 'No still preview request was verified. The video is unchanged.'
    const { still } = studio.getState()
    if (!requestId) studio.set({ still: { ...EMPTY_STILL, id: '', requestedAt: null, error } })
    else if (still?.id === requestId) changeStillPreview(studio, { requestedAt: null, error })
  }
}

const EMPTY_STILL = { file: null, message: '', error: '', failures: 0, role: null }

const loadStillImageStatus = (studio: VideoStudioCore, id: string, signal?: AbortSignal) =>
  studio.request(path`videos/shot-still/${id}`, null, {
    isSuccess: createSuccessCheck('status'),
    read: readStill,
    ...(signal && { signal }),
  })

/** Loads the status of the requested preview image, and shows it to the user. */
export async function refreshStillPreviewStatus(
  studio: VideoStudioCore,
  signal: AbortSignal,
): Promise<void> {
  const { still } = studio.getState()
  if (!still?.requestedAt) return
  try {
    applyStillStatus(studio, still.id, await loadStillImageStatus(studio, still.id, signal))
  } catch (failure) {
    const now = studio.getState().still
    if (now?.id === still.id && !signal.aborted) {
      const failures = now.failures + 1
      changeStillPreview(studio, {
        failures,
        error: failures < MAX_SILENT_FAILURES ? now.error : STATUS_UNAVAILABLE,
      })
    }
    throw failure
  }
}

const MAX_SILENT_FAILURES = 3
const STATUS_UNAVAILABLE =
  'The status check is unavailable. This same request is still being tracked; no second image request was sent.'

/**
 * Stops waiting for the preview image of a shot after a minute of failed status checks. This
 * unlocks the editor, so that the user can retry the same request.
 */
export function stopWaitingForStillPreview(studio: VideoStudioCore): void {
  if (studio.getState().still?.requestedAt)
    changeStillPreview(studio, {
      requestedAt: null,
      error:
        'We can’t check on this image right now. To request the same image again, choose “Generate still preview” without changing anything.',
    })
}

/** Applies the status from the service, unless it belongs to an earlier still image. */
function applyStillStatus(studio: VideoStudioCore, id: string, status: StillStatus): void {
  const { still } = studio.getState()
  // Ignore late responses: once the still exists, its status can't change anymore.
  if (still?.id !== id || still.file !== null) return
  const { file_id, message } = status
  switch (status.status) {
    case 'completed':
      if (!file_id) return
      createStillRequestIdStore(studio).release(SLOT)
      changeStillPreview(studio, {
        requestedAt: null,
        file: file_id,
        message,
        error: '',
        failures: 0,
      })
      return
    case 'failed':
    case 'uncertain':
      createStillRequestIdStore(studio).release(SLOT)
      changeStillPreview(studio, { requestedAt: null, error: getStillPreviewErrorMessage(status) })
      return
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

const getStillPreviewErrorMessage = ({ status, message }: StillStatus): string =>
  `${message || 'The still preview did not complete. The video is unchanged.'}${status === 'uncertain' ? ANOTHER : ''}`

const ANOTHER =
  ' If you click Generate again, that starts a separate image request; first check My Files for the previous result.'

function changeStillPreview(studio: VideoStudioCore, update: Partial<StillPreview>): void {
  const { still } = studio.getState()
  if (still) studio.set({ still: { ...still, ...update } })
}
