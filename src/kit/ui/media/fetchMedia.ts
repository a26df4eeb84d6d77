import { createClient } from '../../../lib/http.ts'
import { readWithin } from '../../../lib/readWithin.ts'

const request = createClient({ fallback: 'The file could not be loaded.' })

export interface MediaRequest {
  /** The media type that the answer must have: 'image/*', 'video/*', 'application/pdf'. */
  accept: string
  /** Takes an answer of any media type, where a player recognises the format itself. */
  anyType?: boolean
  /** In bytes. A larger file is refused before it fills the memory. */
  limit?: number
  /** Error messages in place of the common ones. */
  messages?: MediaMessages
}

interface MediaMessages {
  failed?: string
  tooLarge?: string
  /** The answer has another media type. */
  unusable?: string
  empty?: string
}

/** Fetches a whole picture, recording or document of the service, within its limit. */
export async function fetchMedia(
  address: string,
  { accept, anyType = false, limit = Infinity, messages = {} }: MediaRequest,
  signal: AbortSignal,
): Promise<Blob> {
  const { tooLarge = 'This file is too large to be shown here.' } = messages
  const { unusable = 'This file can’t be shown here.' } = messages
  const response = await request(address, {
    headers: { Accept: accept },
    read: 'response',
    signal,
    ...(messages.failed && { errors: [], fallback: messages.failed }),
  })
  const type = response.headers.get('content-type') ?? ''
  if (!anyType && !type.toLowerCase().startsWith(accept.replace('*', ''))) {
    await response.body?.cancel()
    throw new Error(unusable)
  }
  const file = await readWithin(limit, response)
  if (!file) throw new Error(tooLarge)
  if (file.size === 0) throw new Error(messages.empty ?? unusable)
  return file
}
