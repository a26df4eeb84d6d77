import { createHttpClient } from '../../../lib/http.ts'
import { readBodyWithinLimit } from '../../../lib/readBodyWithinLimit.ts'

const request = createHttpClient({ fallbackMessage: 'The file could not be loaded.' })

export interface MediaRequest {
  /**
   * The media type to request: 'image/*', 'video/*', 'application/pdf'. The response must have it,
   * unless `anyType` is set.
   */
  accept: string
  /**
   * Whether to accept a response of any media type. Use it if the player recognizes the format
   * itself.
   */
  anyType?: boolean
  /**
   * The maximum size of the file in bytes. A larger file is rejected before it fills up the memory.
   */
  limit?: number
  /** Error messages that replace the default ones. */
  messages?: MediaMessages
}

interface MediaMessages {
  failed?: string
  tooLarge?: string
  /** Error message if the response has a different media type than requested. */
  unusable?: string
  empty?: string
}

/**
 * Loads a complete picture, recording or document from the service. Throws an error if it is larger
 * than `limit`.
 */
export async function fetchMedia(
  address: string,
  { accept, anyType = false, limit = Infinity, messages = {} }: MediaRequest,
  signal: AbortSignal,
): Promise<Blob> {
  const {
    failed,
    tooLarge = 'This file is too large to display here.',
    unusable = 'This file can’t be displayed here.',
    empty = unusable,
  } = messages
  const response = await request(address, {
    headers: { Accept: accept },
    read: 'response',
    signal,
    ...(failed && { errorMessageSources: [], fallbackMessage: failed }),
  })
  const type = response.headers.get('content-type') ?? ''
  if (!anyType && !type.toLowerCase().startsWith(accept.replace('*', ''))) {
    await response.body?.cancel()
    throw new Error(unusable)
  }
  const file = await readBodyWithinLimit(limit, response)
  if (!file) throw new Error(tooLarge)
  if (file.size === 0) throw new Error(empty)
  return file
}
