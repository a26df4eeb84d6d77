import { useState } from 'react'
import { usePoll } from '../../kit/data/index.ts'
import { emitAppEvent } from '../../lib/events.ts'
import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import { isNotFoundError, RequestError } from '../../lib/http.ts'
import { createRetryIdStore } from '../../lib/retryIds.ts'
import { localStore } from '../../lib/storage.ts'
import { useStudio } from '../panel/useStudio.ts'
import {
  loadImageRequest,
  submitImageRequest,
  type ImageBrief,
  type ImageRequestRecord,
} from './brief.ts'
import { hasImageRequestEnded, isImageRequestRunning } from './storedWork.ts'
import type { ImageWorkStore } from './useStoredImageWork.ts'

const POLL_MS = 2500
/** How long after its submission a request may still be unknown to the service. */
const UNKNOWN_REQUEST_TIMEOUT_MS = 60_000
const NO_RECEIPT =
  'No saved receipt was found for this request. Check Files before starting another image. It has not been automatically resubmitted.'

interface ImageRequestOptions {
  /** Null removes the current error. */
  onError: (message: string | null) => void
  onImageReady: (message: string) => void
}

interface SubmissionDetails {
  session_id: string
  thread_id: number | null
  selected_model: string | null
}

/**
 * Sends the request that generates a picture, follows its status, and applies the result to the
 * picture that the user is working on.
 */
export function useImageRequest(
  { work, getLatestWork, isAbandoned, isPanelClosed, updateAndStore }: ImageWorkStore,
  { onError, onImageReady }: ImageRequestOptions,
) {
  const { scope, toast } = useStudio()
  // Stores the IDs of requests for pictures. Each picture costs money, so a retry has to use the
  // same ID, which doesn't generate a second picture.
  const [requestIds] = useState(() =>
    createRetryIdStore({
      store: localStore,
      key: `qv-image-studio:${scope}:ids`,
      neverExpires: true,
    }),
  )

  /** Returns the latest request for the picture. The stored work calls it `job`. */
  const getRequest = () => getLatestWork().job

  function updateRequest(changes: Partial<ImageRequestRecord>) {
    const request = getRequest()
    if (request) updateAndStore({ job: { ...request, ...changes } })
  }

  /**
   * Returns the latest request if it has this ID and can still produce a picture. Returns null if
   * late responses to it no longer matter: it has ended, the user has started another one, or the
   * picture no longer belongs to this panel.
   */
  function findActiveRequest(id: string): ImageRequestRecord | null {
    const request = getRequest()
    if (isAbandoned() || request?.id !== id || hasImageRequestEnded(request)) return null
    return request
  }

  /**
   * Applies the status of a request for a picture. The status comes from polling or from the
   * response to the request itself, which may arrive later than the picture.
   */
  function applyStatus(response: Omit<ImageRequestRecord, 'submitted_at'>) {
    const activeRequest = findActiveRequest(response.id)
    if (!activeRequest) return
    const { status, file_id, message } = response
    updateAndStore({
      job: { ...response, submitted_at: activeRequest.submitted_at },
      ...(file_id && { preview: file_id }),
    })
    // A request can fail although a picture was stored. Show both the picture and the error then.
    if (file_id) handleImageReady(file_id, message)
    if (status === 'running') return
    // The next click should generate another picture, so it needs a new request ID.
    requestIds.release('image')
    if (status !== 'completed') showGenerationError(file_id, message)
  }

  function handleImageReady(fileId: number, message: string) {
    // An earlier connection error no longer matters.
    onError(null)
    onImageReady(message)
    emitAppEvent('quorvin:resource-changed', {
      targets: ['creatives', 'files'],
      event: { source: 'creative_media', file_id: fileId },
    })
  }

  function showGenerationError(fileId: number | null, message: string) {
    onError(message || 'No image result was verified.')
    // The file of a stored picture contains the brief that it's based on. Without a file, the brief
    // counts as unsaved again.
    if (!fileId) updateAndStore({ dirty: true })
  }

  async function checkStatus(signal?: AbortSignal) {
    const request = getRequest()
    if (!request) return
    try {
      applyStatus(await loadImageRequest(request.id, signal))
    } catch (failure) {
      // The service may not know a request yet that was sent only a moment ago.
      const wasSentRecently = Date.now() - request.submitted_at < UNKNOWN_REQUEST_TIMEOUT_MS
      const isUnknown = isNotFoundError(failure) && !wasSentRecently
      if (!isUnknown) throw failure
      if (!findActiveRequest(request.id)) return
      updateRequest({ status: 'unknown', stage: 'unknown' })
      onError(NO_RECEIPT)
    }
  }

  usePoll(checkStatus, {
    everyMs: POLL_MS,
    firstRun: 'now',
    whenHidden: 'run',
    enabled: isImageRequestRunning(work.job),
    onConnectionLost: () => updateRequest({ needs_attention: true }),
  })

  function handleSubmissionError(id: string, failure: unknown) {
    if (!findActiveRequest(id)) return
    onError(getErrorMessage(failure))
    // If the response was lost, the picture may still be generated, so keep the request. Only
    // discard it if the service has rejected it.
    if (!isClientError(failure)) return
    // A closed panel can't show the error above.
    if (isPanelClosed()) toast(getErrorMessage(failure), 'error')
    requestIds.release('image')
    updateAndStore({ job: null, dirty: true })
  }

  /** Requests a picture. Its status is polled from then on. */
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
    updateAndStore({ brief, job: request, dirty: false })
    void submitImageRequest({ ...body, client_request_id }).then(applyStatus, (failure: unknown) =>
      handleSubmissionError(client_request_id, failure),
    )
  }

  return {
    checkStatus,
    submit,
    /** Makes the next `submit` a new request, even if the outcome of the last one is unknown. */
    discardRequestId: () => requestIds.release('image'),
  }
}

const isClientError = (failure: unknown): boolean =>
  failure instanceof RequestError && failure.status >= 400 && failure.status < 500
