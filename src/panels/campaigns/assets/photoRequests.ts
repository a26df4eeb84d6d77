import { createHttpClient } from '../../../lib/http.ts'
import { pause } from '../../../lib/pause.ts'
import {
  toObjectOrEmpty,
  flag,
  parseNumericId,
  toArrayOrEmpty,
  optional,
  object,
  text,
  type Read,
} from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'

const readCheck = object({
  document: optional(object({ ready: flag, failed: flag, pending: flag, message: text })),
})
/** The service's response about an uploaded photo. */
export type PhotoCheck = Read<typeof readCheck>['document']

/**
 * Functions that upload and check photos, and wait between two checks. Tests replace them with
 * fakes.
 */
export interface PhotoRequests {
  upload: (file: File, signal: AbortSignal) => Promise<number>
  check: (id: number, signal: AbortSignal) => Promise<PhotoCheck>
  wait: (ms: number, signal: AbortSignal) => Promise<void>
}

const request = createHttpClient({
  errorMessageSources: ['error', 'firstFieldError', 'message'],
  fallbackMessage: (status) => `Campaign request failed (HTTP ${status}).`,
  sendsXhrHeader: true,
})

export const PHOTO_REQUESTS: PhotoRequests = {
  upload(file, signal) {
    const form = new FormData()
    form.set('surface', 'file_library')
    form.append('files[]', file)
    return request('/chat/upload', {
      method: 'POST',
      form,
      signal,
      unreadable: 'Upload was not confirmed. Check My Files before uploading again.',
      read(answer) {
        const { ok, files } = toObjectOrEmpty(answer)
        return ok === true
          ? (parseNumericId(toObjectOrEmpty(toArrayOrEmpty(files)[0])['id']) ?? undefined)
          : undefined
      },
    })
  },
  check: (id, signal) =>
    request(path`/chat/file/${id}/status`, { signal, read: readCheck }).then(
      ({ document }) => document,
    ),
  wait: pause,
}
