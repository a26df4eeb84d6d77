import { id as readId, optional, object, text, type Read } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import { createSuccessCheck } from '../../api.ts'
import type { StillPreview } from '../edits.ts'
import type { VideoStudioCore } from '../studio/createVideoStudio.ts'

/** The name under which the ID of the last request is stored. */
export const STILL_REQUEST_NAME = 'still'

const readStill = object({ status: text, file_id: optional(readId), message: text })

export type StillResponse = Read<typeof readStill>

/** How to read a response with the status of the still image. */
export const STILL_RESPONSE_OPTIONS = { isSuccess: createSuccessCheck('status'), read: readStill }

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
    endStillPreviewWithError(
      studio,
      'We can’t check on this image right now. To request the same image again, choose “Generate still preview” without changing anything.',
    )
}

export const loadStillStatus = (studio: VideoStudioCore, requestId: string, signal?: AbortSignal) =>
  studio.request(path`videos/shot-still/${requestId}`, null, {
    ...STILL_RESPONSE_OPTIONS,
    ...(signal && { signal }),
  })

/** Applies a response from the service, unless it belongs to an earlier still image. */
export function applyStillStatus(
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
      studio.requestIds.release(STILL_REQUEST_NAME)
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
      studio.requestIds.release(STILL_REQUEST_NAME)
      endStillPreviewWithError(
        studio,
        status === 'uncertain' ? `${reason} ${CHECK_FILES_FIRST}` : reason,
      )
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

export const endStillPreviewWithError = (studio: VideoStudioCore, error: string): void =>
  changeStillPreview(studio, { pendingSince: null, error })

function changeStillPreview(studio: VideoStudioCore, update: Partial<StillPreview>): void {
  const { stillPreview } = studio.getState()
  if (stillPreview) studio.setState({ stillPreview: { ...stillPreview, ...update } })
}
