import {
  getUrlHost,
  removeControlCharacters,
  SCHEME,
  shellAssetUrl,
  toServiceUrlOrEmpty,
} from './serviceUrls.ts'

const SAFE_SCHEMES = new Set(['http:', 'https:', 'mailto:', 'tel:'])

/**
 * Whether an untrusted link is safe to show: a web, email or phone address, or a page of this app.
 */
export function isSafeLinkHref(href: unknown): href is string {
  const text = typeof href === 'string' ? removeControlCharacters(href) : ''
  const scheme = SCHEME.exec(text)?.[0].toLowerCase()
  return text !== '' && (scheme === undefined || SAFE_SCHEMES.has(scheme))
}

/** Returns an untrusted link, or an empty text if it isn't safe. */
export const getLinkIfSafe = (value: unknown): string => (isSafeLinkHref(value) ? value : '')

/**
 * Whether untrusted text, such as an answer of the assistant or a note, may contain this link. A
 * link to the service has to lead to a page or a file, because users who click it don't expect it
 * to change anything.
 */
export function isLinkAllowedInText(href: unknown): href is string {
  if (!isSafeLinkHref(href)) return false
  const page = globalThis.location
  const serviceHosts = [page?.host, getUrlHost(shellAssetUrl('/'))]
  if (!serviceHosts.includes(getUrlHost(href))) return true
  const { pathname } = new URL(href, page?.href)
  return pathname === page?.pathname || DISPLAY_PATHS.some((pattern) => pattern.test(pathname))
}

/**
 * Paths on the service that are safe to open from untrusted text, because they only display
 * something: the app, public pages and files. Many others do something as soon as they are opened,
 * such as signing out or disconnecting an account.
 */
const DISPLAY_PATHS = [
  /^\/(v2\/chat\/?)?$/,
  /^\/(help|company|blog|news|site|terms|privacy|privacy-policy|delete-account|delete-data)(\/|$)/,
  /^\/(files|storage|downloads|uploads)\//,
  /^\/api\/(.+\/)?(files|downloads?|exports?|preview|starter-download)(\/|$)/,
  /^\/api\/.+[./](csv|md|pdf)$/,
  /^\/contacts\/import\/template$/,
]

const WEB_ADDRESS = /^https?:\/\/[^/]/i

/**
 * Whether a value is a complete web address, such as "https://acme.example", and not a path in this
 * app.
 */
export function isWebAddress(value: unknown): value is string {
  return typeof value === 'string' && WEB_ADDRESS.test(removeControlCharacters(value))
}

/** Returns the normalized address if it is a complete https address without credentials. */
export function httpsUrlOrNull(text: string | null | undefined): string | null {
  const url = parseUrlWithoutCredentials(text ?? '')
  return url?.protocol === 'https:' ? url.href : null
}

/**
 * Returns the address of a recording if it is on the service or uses https. Otherwise, returns an
 * empty text.
 */
export const getSafeRecordingUrl = (value: unknown): string =>
  toServiceUrlOrEmpty(value) || (typeof value === 'string' && httpsUrlOrNull(value)) || ''

/**
 * Converts what people enter as their website to a link: "acme.example" becomes
 * "https://acme.example". Returns undefined for other text, such as an email address or a remark.
 */
export function parseWebsiteUrl(text: string | null | undefined): string | undefined {
  const address = removeControlCharacters(text ?? '')
  if (WEB_ADDRESS.test(address)) return parseUrlWithoutCredentials(address)?.href
  const isPath = /^\/[^/]/.test(address)
  if (isPath) return undefined
  const url = parseUrlWithoutCredentials(`https://${address.replace(/^\/\//, '')}`)
  return url && DOMAIN.test(url.hostname) ? url.href : undefined
}

/**
 * Matches a hostname that ends like a domain, such as "acme.example". Its last part starts with a
 * letter, unlike in a version ("1.2") or an amount ("4.50").
 */
const DOMAIN = /[^.]\.[a-z][a-z0-9-]+$/

/**
 * Returns null for invalid addresses, and for those with a user name or a password, such as
 * "https://acme.example@evil.example".
 */
function parseUrlWithoutCredentials(address: string): URL | null {
  if (!URL.canParse(address)) return null
  const url = new URL(address)
  return url.username || url.password ? null : url
}
