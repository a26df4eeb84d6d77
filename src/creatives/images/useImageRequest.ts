import { useState } from 'react'
import { usePoll } from '../../kit/data/index.ts'
import { emitAppEvent } from '../../lib/events.ts'
import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import { isNotFoundError, RequestError } from '../../lib/http.ts'
import { createRetryIdStore } from '../../lib/retryIds.ts'
import { localStore } from '../../lib/storage.ts'
import { useStudio } from '../panel/useStudio.ts'
import {
  getImageRequestPhase,
  loadImageRequest,
  submitImageRequest,
  type ImageRequestRecord,
} from './imageRequests.ts'
import type { ImageBrief } from './images.ts'
import type { ImageEditor } from './useImageEditor.ts'

const POLL_MS = 2500
/** How long after its submission a request may still be unknown to the service. */
const UNKNOWN_REQUEST_TIMEOUT_MS = 60_000
const NO_RECEIPT =
  'No saved receipt was found for this request. Check Files before starting another image. It has not been automatically resubmitted.'

interface SubmissionDetails {
  session_id: string
  thread_id: number | null
  selected_model: string | null
}

/**
 * Sends the request that generates a picture, and polls its status until it has ended:
 * - The picture is displayed as soon as it is stored, even if the request fails afterwards.
 * - If there is no picture, the error is displayed, and the brief counts as unsaved again.
 * - If the response is lost, the picture may still be generated, so polling continues.
 *
 * The editor stores the request next to the brief, so that polling continues after a reload.
 * `getImageRequestPhase` returns whether it is polled.
 */
export function useImageRequest(editor: ImageEditor, onImageReady: () => void) {
  const { updateAndStore, showMessages } = editor
  const getLatestRequest = () => editor.getLatestWork().request
  const { scope, toast } = useStudio()
  // Stores the ID of the latest request. Each picture costs money, so a retry has to use the same
  // ID, which doesn't generate a second picture.
  const [requestIds] = useState(() =>
    createRetryIdStore({
      store: localStore,
      storageKey: `qv-image-studio:${scope}:ids`,
      neverExpires: true,
    }),
  )
  /** Discards the stored ID, so that the next click generates another picture. */
  const forgetRequestId = () => requestIds.release('image')

  function submit(brief: ImageBrief, details: SubmissionDetails) {
    const references = brief.references.map(({ id, role }) => ({ id, role }))
    const body = { ...brief, references, ...details }
    const client_request_id = requestIds.getId('image', body)
    const request = {
      id: client_request_id,
      session_id: details.session_id,
      status: 'running',
      stage: 'preparing',
      needs_attention: false,
      file_id: null,
      message: '',
      submitted_at: Date.now(),
    }
    // This also starts polling.
    updateAndStore({ brief, request, dirty: false })
    void submitImageRequest({ ...body, client_request_id }).then(
      handleResponse,
      (failure: unknown) => handleSubmissionError(client_request_id, failure),
    )
  }

  function handleSubmissionError(id: string, failure: unknown) {
    if (!findActiveRequest(id)) return
    const error = getErrorMessage(failure)
    const isRejected =
      failure instanceof RequestError && failure.status >= 400 && failure.status < 500
    if (!isRejected) {
      // Only the response was lost, so polling continues.
      showMessages({ error })
      return
    }
    // A closed panel can't show the error in the workspace.
    if (editor.isPanelClosed()) toast(error, 'error')
    forgetRequestId()
    endWithoutPicture(null, error)
  }

  usePoll(checkStatus, {
    everyMs: POLL_MS,
    firstRun: 'now',
    whenHidden: 'run',
    enabled: getImageRequestPhase(editor.work.request) === 'polled',
    onConnectionLost: () => updateRequest({ needs_attention: true }),
  })

  async function checkStatus(signal?: AbortSignal) {
    const request = getLatestRequest()
    if (!request) return
    try {
      handleResponse(await loadImageRequest(request.id, signal))
    } catch (failure) {
      // The service may not know a request yet that was sent only a moment ago.
      const wasSentRecently = Date.now() - request.submitted_at < UNKNOWN_REQUEST_TIMEOUT_MS
      if (!isNotFoundError(failure) || wasSentRecently) throw failure
      if (!findActiveRequest(request.id)) return
      updateRequest({ status: 'unknown', stage: 'unknown' })
      showMessages({ error: NO_RECEIPT })
    }
  }

  /**
   * Handles the response to a status check or to the request itself. The latter may arrive later
   * than the picture.
   */
  function handleResponse(response: Omit<ImageRequestRecord, 'submitted_at'>) {
    const activeRequest = findActiveRequest(response.id)
    if (!activeRequest) return
    const { status, file_id, message } = response
    const request = { ...response, submitted_at: activeRequest.submitted_at }
    const hasFailed = status !== 'running' && status !== 'completed'
    const error = hasFailed ? message || 'No image result was verified.' : null

    if (status !== 'running') forgetRequestId()
    // After storing the picture, a later step may still fail.
    if (file_id) showPicture(file_id, request, error)
    else if (error) endWithoutPicture(request, error)
    else updateAndStore({ request })
  }

  function showPicture(fileId: number, request: ImageRequestRecord, error: string | null) {
    updateAndStore({ request, previewFileId: fileId })
    showMessages({ status: request.message, error })
    onImageReady()
    emitAppEvent('quorvin:resource-changed', {
      targets: ['creatives', 'files'],
      event: { source: 'creative_media', file_id: fileId },
    })
  }

  /**
   * The brief counts as unsaved again, because only the file of a picture contains the brief that it
   * is based on.
   */
  function endWithoutPicture(request: ImageRequestRecord | null, error: string) {
    showMessages({ error })
    updateAndStore({ request, dirty: true })
  }

  /**
   * Returns the latest request if it has this ID and can still produce a picture. Returns null if
   * late responses to it no longer matter: it has ended, the user has started another one, or its
   * picture isn't needed anymore.
   */
  function findActiveRequest(id: string): ImageRequestRecord | null {
    const request = getLatestRequest()
    if (!editor.isWorkStillNeeded() || request?.id !== id) return null
    return getImageRequestPhase(request) === 'ended' ? null : request
  }

  function updateRequest(changes: Partial<ImageRequestRecord>) {
    const request = getLatestRequest()
    if (request) updateAndStore({ request: { ...request, ...changes } })
  }

  return { submit, checkStatus, forgetRequestId }
}
