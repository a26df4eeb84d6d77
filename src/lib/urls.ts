import { getNativeBridge } from './session.ts'

const SAFE_LINKS = new Set(['http:', 'https:', 'mailto:', 'tel:'])
const SAFE_ASSETS = /^(https?:|data:image\/|blob:)/i
/**
 * Matches paths on the service, such as "/api/files". "//" and "/\\" at the start aren't allowed,
 * because browsers treat what follows as another host.
 */
export const SERVICE_PATH = /^\/(?![/\\])/
const SCHEME = /^[a-z][a-z0-9+.-]*:/i
/**
 * Matches a hostname that ends like a domain, such as "acme.example". Its last part starts with a
 * letter, unlike in a version ("1.2") or an amount ("4.50").
 */
const DOMAIN = /[^.]\.[a-z][a-z0-9-]+$/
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
 * Matches control characters. URL parsers remove most of them, even within the scheme, so remove
 * them before checking an address.
 */
// oxlint-disable-next-line no-control-regex
const CONTROLS = /[\u0000-\u001f\u007f-\u009f]/g

/**
 * Whether an untrusted link is safe to show: a web, email or phone address, or a page of this app.
 */
export function isSafeLinkHref(href: unknown): href is string {
  const text = typeof href === 'string' ? removeControlCharacters(href) : ''
  const scheme = SCHEME.exec(text)?.[0].toLowerCase()
  return text !== '' && (scheme === undefined || SAFE_LINKS.has(scheme))
}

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

/** Returns an untrusted link, or an empty text if it isn't safe. */
export const getLinkIfSafe = (value: unknown): string => (isSafeLinkHref(value) ? value : '')

/**
 * Whether a value is a complete web address, such as "https://acme.example", and not a path in this
 * app.
 */
export function isWebAddress(value: unknown): value is string {
  return typeof value === 'string' && /^https?:\/\/[^/]/i.test(removeControlCharacters(value))
}

/**
 * Converts what people enter as their website to a link: "acme.example" becomes
 * "https://acme.example". Returns undefined for other text, such as an email address or a remark.
 */
export function parseWebsiteUrl(text: string | null | undefined): string | undefined {
  const address = removeControlCharacters(text ?? '')
  const isComplete: boolean = isWebAddress(address)
  const url = parseUrl(isComplete ? address : `https://${address.replace(/^\/\//, '')}`)
  if (!url || url.username || url.password) return undefined
  const isPath = /^\/[^/]/.test(address)
  return isComplete || (DOMAIN.test(url.hostname) && !isPath) ? url.href : undefined
}

/** Returns the normalized address if it is a complete https address without credentials. */
export function httpsUrlOrNull(text: string | null | undefined): string | null {
  const url = parseUrl(text ?? '')
  return url?.protocol === 'https:' && !url.username && !url.password ? url.href : null
}

/**
 * Returns the URL for loading an image or file whose address the service has sent. In the phone
 * app, paths lead to the service instead of the app's own files. Empty if the address isn't safe.
 */
export function resolveAssetUrl(value: string | null | undefined): string {
  const address = removeControlCharacters(value ?? '')
  if (SAFE_ASSETS.test(address)) return address
  if (address.startsWith('//')) return `https:${address}`
  if (!address || SCHEME.test(address)) return ''
  return getNativeBridge()?.assetUrl(address.replace(/^(?!\/)/, '/')) || address
}

/**
 * Returns the address of an image or file if it is on the service, and an empty text otherwise.
 * Loading a file from another host would reveal to that host who looks at it, and when.
 */
export function toServiceUrlOrEmpty(value: unknown): string {
  const address = typeof value === 'string' ? removeControlCharacters(value) : ''
  const service = shellAssetUrl('/')
  const origins = [service, globalThis.location?.href].filter((origin) => URL.canParse(origin))
  const isOnService =
    SERVICE_PATH.test(address) || origins.some((origin) => hasOrigin(address, origin))
  return isOnService ? address : ''
}

/**
 * Returns the address of a recording if it is on the service or uses https. Otherwise, returns an
 * empty text.
 */
export const getSafeRecordingUrl = (value: unknown): string =>
  toServiceUrlOrEmpty(value) || (typeof value === 'string' && httpsUrlOrNull(value)) || ''

/** Inserts values into a path so that they can't change its structure: path`/api/files/${id}`. */
export function path(parts: TemplateStringsArray, ...values: (string | number)[]): string {
  return String.raw({ raw: parts }, ...values.map(encodePathSegment))
}

/**
 * Whether an address has the given origin, such as "https://acme.example". Relative addresses are
 * resolved like links on this page.
 */
export function hasOrigin(address: string, origin: string): boolean {
  try {
    const addressOrigin = new URL(address, globalThis.location?.href).origin
    // Addresses without a host, such as "mailto:…", all have the origin "null", but that doesn't
    // make them the same.
    return addressOrigin !== 'null' && addressOrigin === new URL(origin).origin
  } catch {
    return false
  }
}

/** Returns the host of an address to display, or an empty text if the address is invalid. */
export function getUrlHost(address: string): string {
  try {
    return new URL(address, globalThis.location?.href).host
  } catch {
    return ''
  }
}

/**
 * Returns the address from which to load a file of the app, such as a script. In the phone app, it
 * leads to the service instead of the app's own files.
 */
export function shellAssetUrl(address: string): string {
  return getNativeBridge()?.assetUrl?.(address) || address
}

const removeControlCharacters = (address: string) => address.replace(CONTROLS, '').trim()

const parseUrl = (address: string) => (URL.canParse(address) ? new URL(address) : null)

/**
 * Encodes a value for use in a path. "." and ".." would lead to another folder. URL parsers also
 * recognize them if they are encoded once, so they are encoded twice.
 */
function encodePathSegment(value: string | number): string {
  const part = encodeURIComponent(value)
  return /^\.{1,2}$/.test(part) ? part.replaceAll('.', '%252E') : part
}
