/*
 * Runs tables of addresses through the URL helpers and compares each result with the expected one.
 * Where the result depends on the page's own address or on the phone shell, a test first stubs the
 * globals `location` and `window`. The app is then at app.example, and the shell's `assetUrl` puts
 * the service at service.example. Many rows are spelled so that a comparison of the raw text would
 * give a different answer than a URL parser.
 */
import { afterEach, expect, test, vi } from 'vitest'
import {
  hasOrigin,
  httpsUrlOrNull,
  isSafeLinkHref,
  isLinkAllowedInText,
  path,
  resolveAssetUrl,
  getUrlIfOnService,
  parseWebsiteUrl,
} from './urls.ts'

// Without this, the `window` stubbed for one row would still be there for the next, and the
// in-page results of the asset test would be those of the shell.
afterEach(() => vi.unstubAllGlobals())

// URL parsers drop line breaks and leading control characters, so both disguised spellings still
// mean `javascript:`.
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
])('the link %j is safe: %s', (href, safe) => {
  expect(isSafeLinkHref(href)).toBe(safe)
})

test.each([
  ['/v2/chat', true],
  ['/v2/chat?thread=3', true],
  ['/?openIntegrations=1', true],
  ['https://app.example/v2/chat?review=5', true],
  ['#qv-open-contacts', true],
  ['?openHelp=1', true],
  ['/help/reminders', true],
  ['/privacy-policy', true],
  ['/api/files/7/download', true],
  ['https://service.example/api/files/7/preview', true],
  ['/api/email-forms/exports/0b0a2f6e-6b1f-4a51-9c39-1a2b3c4d5e6f/view', true],
  ['/api/contact-exchange/download/a1b2', true],
  ['/api/routines/runs/4/report.pdf?audit=1', true],
  ['/api/mi/location-reports/4/pdf', true],
  ['/api/website-manager/qv-sites/starter-download', true],
  ['/contacts/import/template', true],
  ['/delete-data', true],
  ['https://elsewhere.example/logout', true],
  ['//elsewhere.example/logout', true],
  ['mailto:maya@brightwater.example', true],
  ['tel:+15550100', true],
  ['/logout', false],
  ['../logout', false],
  ['/help/../logout', false],
  ['/api/files/../../logout', false],
  ['/lo\ngout?openRoutines=1', false],
  ['https://app.example/logout', false],
  ['http://app.example/logout', false],
  ['//service.example/logout', false],
  ['/admin/user/7/disconnect-google', false],
  ['/settings/integrations/gmail/disconnect', false],
  ['/integrations/slack/connect', false],
  ['/superadmin/impersonate', false],
  ['javascript:alert(1)', false],
  ['', false],
])('untrusted text may contain a link to %j: %s', (href, isOffered) => {
  vi.stubGlobal('location', new URL('https://app.example/v2/chat'))
  const assetUrl = (address: string) => `https://service.example${address}`
  vi.stubGlobal('window', { QuorvinMobile: { native: true, assetUrl } })
  expect(isLinkAllowedInText(href)).toBe(isOffered)
})

// Only paths go through the shell's `assetUrl`, with a leading slash added if it is missing.
// Addresses with a host and images in `data:` are the same in both places.
test.each([
  [' /images/a b.png ', '/images/a b.png', 'shell:/images/a b.png'],
  ['storage/logo.png', 'storage/logo.png', 'shell:/storage/logo.png'],
  ['//cdn.example/a.png', 'https://cdn.example/a.png', 'https://cdn.example/a.png'],
  ['HTTP://example.com/a', 'HTTP://example.com/a', 'HTTP://example.com/a'],
  ['data:image/png;base64,AA', 'data:image/png;base64,AA', 'data:image/png;base64,AA'],
  ['data:text/html,x', '', ''],
  ['java\tscript:alert(1)', '', ''],
  [null, '', ''],
])('the asset %j is loaded from %j, and in the phone shell from %j', (value, inPage, inShell) => {
  // The in-page result has to be read before `window` is stubbed, because the stub switches the
  // helper to shell addresses.
  expect(resolveAssetUrl(value)).toBe(inPage)
  const assetUrl = (address: string) => `shell:${address}`
  vi.stubGlobal('window', { QuorvinMobile: { native: true, assetUrl } })
  expect(resolveAssetUrl(value)).toBe(inShell)
})

// Parsers read a backslash as a slash and drop tabs, so "/\cdn.example" and "/<tab>/cdn.example"
// both lead to another host although they look like paths.
test.each([
  ['/api/files/3/preview', true],
  ['https://app.example/storage/a.png', true],
  ['https://service.example/storage/a.png', true],
  ['https://cdn.example/a.png', false],
  ['//cdn.example/a.png', false],
  ['/\\cdn.example/a.png', false],
  ['/\t/cdn.example/a.png', false],
  ['javascript:alert(1)', false],
  ['data:image/png;base64,AA', false],
  [null, false],
])('the address %j is on the service: %s', (value, isOwn) => {
  vi.stubGlobal('location', { href: 'https://app.example/v2/chat' })
  const assetUrl = (address: string) => `https://service.example${address}`
  vi.stubGlobal('window', { QuorvinMobile: { native: true, assetUrl } })
  // An accepted address comes back exactly as given, so a relative path stays relative.
  expect(getUrlIfOnService(value)).toBe(isOwn ? value : '')
})

// Percent-encoding alone wouldn't contain "..", because URL parsers also treat "%2e%2e" as a step
// to the parent.
test.each(['..', '.', '../admin', 'a?b#c', '50%'])(
  '%j can’t change the path that it is inserted into',
  (value) => {
    // Parsing resolves dot segments as a browser would. If ".." took effect, the result would be
    // "/api/keep", which the pattern below rejects.
    const { pathname, search, hash } = new URL(path`/api/files/${value}/keep`, 'https://x.example')
    expect(pathname).toMatch(/^\/api\/files\/[^/]+\/keep$/)
    expect(search + hash).toBe('')
  },
)

// Port 443 is the default for https, so naming it changes nothing. The two evil.example addresses
// begin with the app's origin as text, but their host is another one.
test.each([
  ['https://app.example/x', true],
  ['https://app.example:443/', true],
  ['https://app.example.evil.example/', false],
  ['https://app.example@evil.example/', false],
  ['http://app.example/', false],
  ['nonsense', false],
])('the address %s has the origin of the app: %s', (address, same) => {
  expect(hasOrigin(address, 'https://app.example')).toBe(same)
})

// The `origin` of such URLs is the text "null", so comparing these texts alone would find them
// equal.
test('two URLs without an origin, such as “javascript:” and “data:”, never count as having the same origin', () => {
  expect(hasOrigin('javascript:x', 'data:,')).toBe(false)
})

test.each([
  ['acme.example', 'https://acme.example/'],
  [' www.acme.example/about us ', 'https://www.acme.example/about%20us'],
  ['//acme.example', 'https://acme.example/'],
  ['acme.example:8080', 'https://acme.example:8080/'],
  ['HTTP://acme.example', 'http://acme.example/'],
  ['http://intranet/', 'http://intranet/'],
  ['müller.example', 'https://xn--mller-kva.example/'],
  ['info@acme.example', undefined],
  ['https://acme.example@evil.example', undefined],
  ['javascript:alert(1)//a.example', undefined],
  ['java\nscript:alert(1)', undefined],
  ['mailto:info@acme.example', undefined],
  ['/contact.html', undefined],
  ['coming soon', undefined],
  ['n/a', undefined],
  ['2.5', undefined],
  ['', undefined],
  [null, undefined],
])('the website %j is linked as %j', (text, address) => {
  expect(parseWebsiteUrl(text)).toBe(address)
})

// ":secret@" has a password but an empty user name, so both have to be checked. Relative addresses
// fail because they are parsed without a base.
test.each([
  ['https://Acme.example', 'https://acme.example/'],
  ['http://acme.example/', null],
  ['https://maya@acme.example/', null],
  ['https://:secret@acme.example/', null],
  ['/calendar', null],
  ['acme.example', null],
  [undefined, null],
])('%j as an https address is %j', (text, address) => {
  expect(httpsUrlOrNull(text)).toBe(address)
})
