import { removeControlCharacters, SCHEME } from './serviceUrls.ts'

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

/** Matches the start of a complete web address, which begins with `http:` or `https:`. */
export const WEB_ADDRESS = /^https?:\/\/[^/]/i

/**
 * Whether a value is a complete web address, such as "https://acme.example", and not a path in this
 * app.
 */
export function isWebAddress(value: unknown): value is string {
  return typeof value === 'string' && WEB_ADDRESS.test(removeControlCharacters(value))
}
