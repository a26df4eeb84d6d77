import { serviceOrigin } from '../settings.ts'
import { nativeFetch, REQUEST_TIMEOUT_MS } from './nativeFetch.ts'

/** Checks the connection with a request for the sign-in page, which works without a session. */
export async function isServiceReachable(): Promise<boolean> {
  const signal = AbortSignal.timeout(REQUEST_TIMEOUT_MS)
  const requestSignInPage = (mode: RequestMode) =>
    nativeFetch(`${serviceOrigin}/login`, { mode, credentials: 'omit', signal })
  // If CORS prevents reading the response, a request in `no-cors` mode still shows whether the
  // service can be reached. Its response is `opaque`: it never has a status.
  const response = await requestSignInPage('cors').catch(() => requestSignInPage('no-cors'))
  return response.ok || response.type === 'opaque'
}
