import { createHttpClient } from '../../lib/http.ts'
import { toObjectOrEmpty, toTextOrEmpty } from '../../lib/read.ts'
import { readBodyWithinLimit } from '../../lib/readBodyWithinLimit.ts'
import { path } from '../../lib/urls.ts'
import type { FileRecord } from '../fileRecord.ts'

const MAX_BYTES = 8 * 1024 ** 2
const TIMEOUT_MS = 30_000
const EXTENSIONS: Readonly<Record<string, string>> = {
  'image/jpeg': 'jpg',
  'image/webp': 'webp',
  'image/png': 'png',
}

const NOT_READY = 'This image is not ready. Check it in My Files, then choose it again.'
const TIMED_OUT = 'Loading this image timed out. Try again or upload it from your device.'

const request = createHttpClient({
  errorMessageSources: [],
  fallbackMessage: (status) =>
    `The selected image could not be downloaded (HTTP ${status}). Refresh My Files and check your access.`,
})

/**
 * Downloads a stored image as a `File`, like one that was selected on the device. The same image
 * always has the same name, size and modification time, so that repeated requests can be
 * recognized.
 */
export async function downloadStoredImage(
  record: FileRecord,
  cancelSignal: AbortSignal,
): Promise<File> {
  if (!EXTENSIONS[record.mime] || record.size > MAX_BYTES)
    throw new Error('Choose a JPEG, PNG or WebP image up to 8 MB.')
  const controller = new AbortController()
  const abortImageDownload = () => controller.abort()
  const timer = setTimeout(abortImageDownload, TIMEOUT_MS)
  cancelSignal.addEventListener('abort', abortImageDownload)
  try {
    await throwIfImageIsNotReady(record.id, controller.signal)
    return await downloadImageFile(record.id, controller.signal)
  } catch (failure) {
    throw controller.signal.aborted ? new Error(TIMED_OUT) : failure
  } finally {
    clearTimeout(timer)
    cancelSignal.removeEventListener('abort', abortImageDownload)
  }
}

async function throwIfImageIsNotReady(id: number, signal: AbortSignal) {
  const response = await request(path`/chat/file/${id}/status`, {
    fallbackMessage: NOT_READY,
    signal,
  })
  const { ready, failed, pending, message } = toObjectOrEmpty(response['document'])
  if (ready !== true || failed || pending) throw new Error(toTextOrEmpty(message) || NOT_READY)
}

async function downloadImageFile(id: number, signal: AbortSignal): Promise<File> {
  const response = await request(path`/api/files/${id}/download`, {
    read: 'response',
    signal,
  })
  const image = await readBodyWithinLimit(MAX_BYTES, response)
  const extension = EXTENSIONS[image?.type ?? '']
  if (!image?.size || !extension) throw new Error('Use a JPEG, PNG or WebP image up to 8 MB.')
  return new File([image], `library-${id}.${extension}`, { type: image.type, lastModified: id })
}
