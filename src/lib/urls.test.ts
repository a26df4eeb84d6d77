import { afterEach, expect, test, vi } from 'vitest'
import { hasOrigin, isSafeLinkHref, path, resolveAssetUrl } from './urls.ts'

afterEach(() => vi.unstubAllGlobals())

test.each([
  ['https://example.com', true],
  ['MAILTO:a@example.com', true],
  ['/v2/chat?thread=3', true],
  ['#top', true],
  ['javascript:alert(1)', false],
  [' java\nscript:alert(1)', false],
  ['\u0001javascript:alert(1)', false],
  ['data:text/html,x', false],
  ['', false],
  [undefined, false],
])('the link %j may be offered: %s', (href, safe) => {
  expect(isSafeLinkHref(href)).toBe(safe)
})

test.each([
  [' /images/a b.png ', '/images/a b.png', 'shell:/images/a b.png'],
  ['storage/logo.png', 'storage/logo.png', 'shell:/storage/logo.png'],
  ['//cdn.example/a.png', 'https://cdn.example/a.png', 'https://cdn.example/a.png'],
  ['HTTP://example.com/a', 'HTTP://example.com/a', 'HTTP://example.com/a'],
  ['data:image/png;base64,AA', 'data:image/png;base64,AA', 'data:image/png;base64,AA'],
  ['data:text/html,x', '', ''],
  ['java\tscript:alert(1)', '', ''],
  [null, '', ''],
])('the asset %j is at %j, in the phone shell at %j', (value, inPage, inShell) => {
  expect(resolveAssetUrl(value)).toBe(inPage)
  const assetUrl = (address: string) => `shell:${address}`
  vi.stubGlobal('window', { QuorvinMobile: { native: true, assetUrl } })
  expect(resolveAssetUrl(value)).toBe(inShell)
})

test.each(['..', '.', '../admin', 'a?b#c', '50%'])('%j stays in its place of a path', (value) => {
  const { pathname, search, hash } = new URL(path`/api/files/${value}/keep`, 'https://x.example')
  expect(pathname).toMatch(/^\/api\/files\/[^/]+\/keep$/)
  expect(search + hash).toBe('')
})

test.each([
  ['https://app.example/x', true],
  ['https://app.example:443/', true],
  ['https://app.example.evil.example/', false],
  ['https://app.example@evil.example/', false],
  ['http://app.example/', false],
  ['nonsense', false],
])('%s has the origin: %s', (address, same) => {
  expect(hasOrigin(address, 'https://app.example')).toBe(same)
})

test('addresses without an origin have none in common', () => {
  expect(hasOrigin('javascript:x', 'data:,')).toBe(false)
})
