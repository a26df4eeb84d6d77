import { afterEach, expect, test, vi } from 'vitest'
import { createRemoteServiceProxy } from './remote.ts'

const ORIGIN = 'https://app.example'
const { answer } = createRemoteServiceProxy(`${ORIGIN}/v2/chat`)
const template = () => Promise.resolve('<head><!-- session --></head>')
const get = (path: string) => answer(new Request(`http://127.0.0.1:4173${path}`), template)

afterEach(() => vi.unstubAllGlobals())

test('a local app that uses a remote service takes the CSRF token, theme and user data from the service’s page, but not its scripts', async () => {
  const page = `<meta name="csrf-token" content="t"><script src="/old.js"></script>
    <style id="qv-theme">:root {}</style><script>window.Quorvin = { role: 'admin' }</script>`
  vi.stubGlobal('fetch', () => Promise.resolve(new Response(page)))
  const html = await (await get('/v2/chat')).text()
  expect(html).toContain('content="t"')
  expect(html).toContain('id="qv-theme"')
  expect(html).toContain("role: 'admin'")
  expect(html).not.toContain('old.js')
})

test('redirects and cookies of a real service are rewritten to the local address', async () => {
  const headers = { location: `${ORIGIN}/login`, 'set-cookie': 'a=1; Domain=app.example; Secure' }
  vi.stubGlobal('fetch', () => Promise.resolve(new Response(null, { status: 302, headers })))
  const response = await get('/v2/chat')
  expect(response.headers.get('location')).toBe('/login')
  expect(response.headers.getSetCookie()).toEqual(['a=1'])
})
