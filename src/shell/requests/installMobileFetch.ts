import { confirmAndReloadApp } from '../page.ts'
import { hideConnectionNotice, showConnectionNotice } from '../screens/connectionNotice.ts'
import { shell } from '../state.ts'
import { addAuthAndAppHeaders } from './appHeaders.ts'
import { nativeFetch } from './nativeFetch.ts'
import { getServiceUrlForRequest } from './serviceTarget.ts'

/**
 * Replaces `fetch`, so that the web app's requests are sent to the service with the session's token
 * instead of cookies. The web app can then send requests as if its page came from the service.
 */
export function installMobileFetch(): void {
  window.fetch = async (input, options = {}) => {
    const request = input instanceof Request ? input : null
    const requestedUrl = input instanceof Request ? input.url : String(input)
    const target = getServiceUrlForRequest(requestedUrl, location.href)
    if (target === null) return nativeFetch(input, options)
    const headers = new Headers(request?.headers)
    new Headers(options.headers).forEach((value, name) => headers.set(name, value))
    const address = request ? await copyRequestWithNewUrl(request, target, options) : target
    const serviceOptions = {
      ...options,
      headers: await addAuthAndAppHeaders(headers),
      credentials: 'omit',
    } as const
    return showNoticeOnConnectionError(
      nativeFetch(address, serviceOptions),
      options.signal ?? request?.signal,
    )
  }
}

/** Copies a request to another URL. The body is read first, because web views can't stream it. */
async function copyRequestWithNewUrl(
  request: Request,
  targetUrl: string,
  options: RequestInit,
): Promise<Request> {
  const { method, signal, cache, redirect, referrerPolicy, integrity, keepalive } = request
  const hasBody = !['GET', 'HEAD'].includes(method) && options.body === undefined
  return new Request(targetUrl, {
    method,
    signal,
    cache,
    redirect,
    referrerPolicy,
    integrity,
    keepalive,
    ...(hasBody && { body: await request.arrayBuffer() }),
  })
}

/**
 * Shows or hides the connection notice, depending on the result of a request. If the service
 * responds with status 428, reloads the app, unless the user wants to keep unsaved input.
 */
async function showNoticeOnConnectionError(
  pendingResponse: Promise<Response>,
  signal: AbortSignal | null | undefined,
): Promise<Response> {
  try {
    const response = await pendingResponse
    if (response.status === 428) confirmAndReloadApp()
    if (response.ok && shell.isAppLoaded && navigator.onLine) hideConnectionNotice()
    return response
  } catch (error) {
    const isRequestAborted = (error as Error | null)?.name === 'AbortError' || signal?.aborted
    if (!isRequestAborted) showConnectionNotice()
    throw error
  }
}
