import { flag, id, object, optional, text, textId, type Read } from '../../lib/read.ts'
import { path } from '../../lib/urls.ts'
import { creativesApi, createSuccessCheck } from '../api.ts'

const readRequest = object({
  id: textId,
  session_id: text,
  /**
   * Such as "running", "completed" or "failed". This app sets "unknown" if the service doesn't know
   * the request.
   */
  status: text,
  /** What the service is doing while the status is "running", such as "generating". */
  stage: text,
  /** Whether a running request takes longer than expected, or the connection was lost. */
  needs_attention: flag,
  file_id: optional(id),
  message: text,
})

/** A request to generate a picture. */
export type ImageRequestRecord = Read<typeof readRequest> & {
  /** When the request was sent, according to this device's clock, in milliseconds. */
  submitted_at: number
}

/**
 * - "polled": the picture is being generated, and the app polls the status.
 * - "uncertain": the picture may still be generated, but the app no longer polls the status. The user
 *   can check it.
 * - "ended": the request has produced its picture or has failed.
 */
type ImageRequestPhase = 'polled' | 'uncertain' | 'ended'

/** Returns the phase of the latest request. Without a request, it is "ended". */
export function getImageRequestPhase(request: ImageRequestRecord | null): ImageRequestPhase {
  if (!request) return 'ended'
  if (request.needs_attention || request.status === 'unknown') return 'uncertain'
  return request.status === 'running' ? 'polled' : 'ended'
}

export const submitImageRequest = (body: object) =>
  creativesApi('images/generate', body, {
    takesLong: true,
    isSuccess: createSuccessCheck('id'),
    read: readRequest,
  })

export const loadImageRequest = (requestId: string, signal?: AbortSignal) =>
  creativesApi(path`images/requests/${requestId}`, null, {
    ...(signal && { signal }),
    isSuccess: createSuccessCheck('id'),
    read: readRequest,
  })
