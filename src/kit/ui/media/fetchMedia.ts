import { createClient } from '../../../lib/http.ts'

const request = createClient({ fallback: 'The file could not be loaded.' })

export interface MediaRequest {
  /** What it must be: 'image/*', 'video/*', 'application/pdf'. */
  accept: string
  /** In bytes: what is larger is never held in memory. */
  limit?: number
  /** The sentences for the user, where the common ones say too little. */
  words?: MediaWords
}

interface MediaWords {
  failed?: string
  tooLarge?: string
  /** The answer is something else. */
  unusable?: string
  empty?: string
}

/** Fetches a whole picture, recording or document of the service, within its limit. */
export async function fetchMedia(
  address: string,
  { accept, limit = Infinity, words = {} }: MediaRequest,
  signal: AbortSignal,
): Promise<Blob> {
  const { tooLarge = 'This file is too large to be shown here.' } = words
  const { unusable = 'The service returned nothing that can be shown.' } = words
  const { headers, body } = await request<Response>(address, {
    headers: { Accept: accept },
    read: 'response',
    signal,
    ...(words.failed && { errors: [], fallback: words.failed }),
  })
  const type = headers.get('content-type') ?? ''
  const isWanted = type.toLowerCase().startsWith(accept.replace('*', ''))
  const isTooLarge = Number(headers.get('content-length')) > limit
  if (!isWanted || isTooLarge) {
    await body?.cancel()
    throw new Error(isTooLarge ? tooLarge : unusable)
  }
  const chunks = body ? await readWithin(limit, body) : []
  if (!chunks) throw new Error(tooLarge)
  if (chunks.length === 0) throw new Error(words.empty ?? unusable)
  return new Blob(chunks, { type })
}

/** Null when there is more than that. */
async function readWithin(limit: number, body: ReadableStream<Uint8Array<ArrayBuffer>>) {
  const reader = body.getReader()
  const chunks: Uint8Array<ArrayBuffer>[] = []
  let bytes = 0
  for (;;) {
    const { done, value } = await reader.read()
    if (done) return chunks
    bytes += value.byteLength
    if (bytes > limit) {
      await reader.cancel()
      return null
    }
    if (value.byteLength > 0) chunks.push(value)
  }
}
