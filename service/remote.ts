import type { WebSocket } from 'ws'

/**
 * A real service in place of the local one: requests are passed on, and its page lends its session
 * to the app as it was built here.
 */
export function remoteService(origin: string) {
  return {
    claims: (path: string) => !/^\/(assets|src|node_modules|@|vendor)/.test(path),

    async answer(request: Request, template: () => Promise<string>): Promise<Response> {
      const { pathname, search } = new URL(request.url)
      const headers = new Headers(request.headers)
      headers.delete('host')
      headers.set('accept-encoding', 'identity')
      const answer = await fetch(new URL(pathname + search, origin), {
        method: request.method,
        headers,
        redirect: 'manual',
        ...(request.body && { body: request.body, duplex: 'half' }),
      })
      const isPage = pathname === '/v2/chat' && answer.ok
      if (!isPage) return answer
      const html = (await template()).replace('<!-- session -->', sessionOf(await answer.text()))
      return new Response(html, { headers: { 'Content-Type': 'text/html; charset=utf-8' } })
    },

    /** The realtime client of a real service speaks to its own host. */
    connect: (socket: WebSocket, _headers: Headers) => socket.close(),
  }
}

/** The token and the inline scripts of the page's head. */
function sessionOf(page: string): () => string {
  const meta = /<meta[^>]+name="csrf-token"[^>]*>/.exec(page)?.[0] ?? ''
  const scripts = page.match(/<script>[^]*?<\/script>/g) ?? []
  return () => [meta, ...scripts.filter((script) => script.includes('Quorvin'))].join('\n')
}
