import { SIGNED_OUT_MESSAGE } from './requestErrorMessages.ts'
import { RequestError } from './requestErrors.ts'
import { storeCsrfToken } from './session.ts'

/**
 * Requests a new CSRF token. `createHttpClient` calls this if the old one has expired. Uploads with
 * `XMLHttpRequest` have to do it themselves.
 */
export async function renewCsrfToken(signal: AbortSignal): Promise<void> {
  const response = await globalThis.fetch('/api/csrf-token', {
    headers: { Accept: 'application/json' },
    credentials: 'same-origin',
    signal,
  })
  if (response.status === 401) throw new RequestError(SIGNED_OUT_MESSAGE, 'http', 401)
  const body = (await response.json().catch(() => null)) as { csrf_token?: unknown } | null
  const token = typeof body?.csrf_token === 'string' ? body.csrf_token.trim() : ''
  if (!response.ok || !token)
    throw new RequestError(
      'Quorvin could not refresh this secure request. Refresh the page and try again.',
      'http',
      response.status,
    )
  storeCsrfToken(token)
}
