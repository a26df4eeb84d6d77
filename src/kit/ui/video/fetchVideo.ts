import { createClient } from '../../../lib/http.ts'
import { path } from '../../../lib/urls.ts'

const request = createClient({ errors: [], fallback: 'The video could not be loaded.' })

/** What fits into memory. */
const LIMIT = 256 * 1024 ** 2
const TOO_LARGE = 'This video is too large for the in-app preview. Use Download to view it.'

/** Fetches a whole stored video. Its failures are sentences for the user. */
export async function fetchVideo(fileId: number, size: number, signal: AbortSignal): Promise<Blob> {
  if (size > LIMIT) throw new Error(TOO_LARGE)
  const response = await request<Response>(path`/api/files/${fileId}/preview`, {
    headers: { Accept: 'video/*' },
    read: 'response',
    signal,
  })
  const { headers, body } = response
  const type = headers.get('content-type') ?? ''
  if (Number(headers.get('content-length')) > LIMIT || !type.startsWith('video/')) {
    await body?.cancel()
    throw new Error('A playable video was not returned.')
  }
  if (!body) throw new Error('Preview streaming is unavailable. Use Download to view this video.')
  return new Blob(await readWithin(body), { type })
}

async function readWithin(body: ReadableStream<Uint8Array<ArrayBuffer>>) {
  const reader = body.getReader()
  const chunks: Uint8Array<ArrayBuffer>[] = []
  let bytes = 0
  for (;;) {
    const { done, value } = await reader.read()
    if (done) break
    bytes += value.byteLength
    if (bytes > LIMIT) {
      await reader.cancel()
      throw new Error(TOO_LARGE)
    }
    chunks.push(value)
  }
  if (bytes === 0) throw new Error('The video is empty.')
  return chunks
}
