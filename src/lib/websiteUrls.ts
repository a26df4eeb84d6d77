import { WEB_ADDRESS } from './links.ts'
import { removeControlCharacters, getUrlIfOnService } from './serviceUrls.ts'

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
  getUrlIfOnService(value) || (typeof value === 'string' && httpsUrlOrNull(value)) || ''

/**
 * Converts what people enter as their website to a link: "acme.example" becomes
 * "https://acme.example". Returns undefined for other text, such as an email address or a remark.
 */
export function parseWebsiteUrl(text: string | null | undefined): string | undefined {
  const address = removeControlCharacters(text ?? '')
  if (WEB_ADDRESS.test(address)) return parseUrlWithoutCredentials(address)?.href
  // "/about" is only a path, but "//acme.example" is a website.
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
