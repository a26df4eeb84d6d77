import type { WebSocket } from 'ws'
import { refuse } from '../world/refusal.ts'

/**
 * Uses a real service instead of the local one. Requests are forwarded to the real service, and the
 * session data from its page is inserted into the locally built app.
 */
export function createRemoteServiceProxy(address: string) {
  const { origin } = new URL(address)

  return {
    async answer(request: Request, template: () => Promise<string>): Promise<Response> {
      const { pathname, search } = new URL(request.url)
      const answer = await fetch(origin + pathname + search, {
        method: request.method,
        headers: createRemoteRequestHeaders(origin, request),
        redirect: 'manual',
        ...(request.body && { body: request.body, duplex: 'half' }),
      }).catch(() => null)
      if (!answer) return refuse(502, `The service at ${origin} can't be reached.`).response
      const headers = createLocalResponseHeaders(origin, answer)
      if (pathname !== '/v2/chat' || !answer.ok)
        return new Response(answer.body, { status: answer.status, headers })
      const htmlWithSession = (await template()).replace(
        '<!-- session -->',
        createSessionHeadTagsGetter(await answer.text()),
      )
      return new Response(htmlWithSession, { headers })
    },

    /**
     * Closes the app's realtime connection. Realtime events of a real service come from another
     * host, so they can't be forwarded.
     */
    connect: (socket: WebSocket, _headers: Headers) => socket.close(),
  }
}

/** Returns the headers of a request, changed as if it came from the real service's own page. */
function createRemoteRequestHeaders(origin: string, request: Request): Headers {
  const headers = new Headers(request.headers)
  for (const name of ['host', 'connection', 'accept-encoding', 'transfer-encoding', 'expect'])
    headers.delete(name)
  if (headers.has('origin')) headers.set('origin', origin)
  if (headers.has('referer')) headers.set('referer', `${origin}/v2/chat`)
  return headers
}

/**
 * Returns the headers of the real service's response, with redirects and cookies changed to the
 * local address. Leaves out the compression headers, because the body is already decompressed.
 */
function createLocalResponseHeaders(origin: string, response: Response): Headers {
  const headers = new Headers(response.headers)
  for (const name of ['content-encoding', 'content-length', 'transfer-encoding', 'set-cookie'])
    headers.delete(name)
  const location = headers.get('location')
  if (location) headers.set('location', location.replace(origin, ''))
  for (const cookie of response.headers.getSetCookie())
    headers.append('set-cookie', cookie.replaceAll(/; *(domain=[^;]*|secure)/gi, ''))
  return headers
}

/**
 * Extracts the CSRF token, the theme and the session script from the real service's page, so that
 * they can be inserted into the local page.
 */
function createSessionHeadTagsGetter(pageHtml: string): () => string {
  const meta = /<meta[^>]+name="csrf-token"[^>]*>/.exec(pageHtml)?.[0] ?? ''
  const theme = /<style id="qv-theme">[^]*?<\/style>/.exec(pageHtml)?.[0] ?? ''
  const scripts = pageHtml.match(/<script(?![^>]*\ssrc=)[^>]*>[^]*?<\/script>/g) ?? []
  return () =>
    [meta, theme, ...scripts.filter((script) => script.includes('window.Quorvin'))].join('\n')
}
