import { createClient } from '../../../lib/http.ts'
import { readWithin } from '../../../lib/readWithin.ts'

const request = createClient({ fallback: 'The file could not be loaded.' })

export interface MediaRequest {
  /** What it must be: 'image/*', 'video/*', 'application/pdf'. */
  accept: string
  /** The player finds out what it is, whatever the answer calls it. */
  anyType?: boolean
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
  { accept, anyType = false, limit = Infinity, words = {} }: MediaRequest,
  signal: AbortSignal,
): Promise<Blob> {
  const { tooLarge = 'This file is too large to be shown here.' } = words
  const { unusable = 'The service returned nothing that can be shown.' } = words
  const response = await request(address, {
    headers: { Accept: accept },
    read: 'response',
    signal,
    ...(words.failed && { errors: [], fallback: words.failed }),
  })
  const type = response.headers.get('content-type') ?? ''
  if (!anyType && !type.toLowerCase().startsWith(accept.replace('*', ''))) {
    await response.body?.cancel()
    throw new Error(unusable)
  }
  const file = await readWithin(limit, response)
  if (!file) throw new Error(tooLarge)
  if (file.size === 0) throw new Error(words.empty ?? unusable)
  return file
}
