import { serviceOrigin } from '../settings.ts'
import { addAuthAndAppHeaders } from './appHeaders.ts'
import { nativeFetch } from './nativeFetch.ts'

export interface MobileOptions {
  method?: 'GET' | 'POST' | 'DELETE'
  json?: object
  /** Timeout in milliseconds. */
  waitMs?: number
}

/**
 * Sends requests that the phone app itself needs, for example to sign out or to register for
 * notifications. The callers handle failures.
 */
export async function mobileFetch(
  path: string,
  { method = 'GET', json, waitMs }: MobileOptions = {},
): Promise<Response> {
  const headers = new Headers({ Accept: 'application/json' })
  if (json) headers.set('Content-Type', 'application/json')
  return nativeFetch(serviceOrigin + path, {
    method,
    headers: await addAuthAndAppHeaders(headers),
    credentials: 'omit',
    ...(json && { body: JSON.stringify(json) }),
    ...(waitMs && { signal: AbortSignal.timeout(waitMs) }),
  })
}
