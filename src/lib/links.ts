import { getUrlHost, removeControlCharacters, SCHEME, shellAssetUrl } from './serviceUrls.ts'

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

/**
 * Whether untrusted text, such as an answer of the assistant or a note, may contain this link. A
 * link to the service has to lead to a page or a file, because users who click it don't expect it
 * to change anything.
 */
export function isLinkAllowedInText(href: unknown): href is string {
  if (!isSafeLinkHref(href)) return false
  const pageLocation = globalThis.location
  const serviceHosts = [pageLocation?.host, getUrlHost(shellAssetUrl('/'))]
  if (!serviceHosts.includes(getUrlHost(href))) return true
  const { pathname } = new URL(href, pageLocation?.href)
  return (
    pathname === pageLocation?.pathname || DISPLAY_PATHS.some((pattern) => pattern.test(pathname))
  )
}

/** Matches the start of a complete web address, which begins with `http:` or `https:`. */
export const WEB_ADDRESS = /^https?:\/\/[^/]/i

/**
 * Whether a value is a complete web address, such as "https://acme.example", and not a path in this
 * app.
 */
export function isWebAddress(value: unknown): value is string {
  return typeof value === 'string' && WEB_ADDRESS.test(removeControlCharacters(value))
}
