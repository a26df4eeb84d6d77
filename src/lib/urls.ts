import { nativeBridge } from './session.ts'

const SAFE_LINKS = new Set(['http:', 'https:', 'mailto:', 'tel:'])
const SAFE_ASSETS = /^(https?:|data:image\/|blob:)/i
/** Browsers read "/\\" as "//", which leads to another host. */
const SERVICE_PATH = /^\/(?![/\\])/
const SCHEME = /^[a-z][a-z0-9+.-]*:/i
/** Ends in letters, unlike a version or an amount. */
const DOMAIN = /[^.]\.[a-z][a-z0-9-]+$/
/**
 * What only shows something at the service: the app with all that its address can open, pages for
 * everybody, and files. Much else acts as soon as it is opened: it signs out, or ends a connection.
 */
const PLACES = [
  /^\/(v2\/chat\/?)?$/,
  /^\/(help|company|blog|news|site|terms|privacy|privacy-policy|delete-account|delete-data)(\/|$)/,
  /^\/(files|storage|downloads|uploads)\//,
  /^\/api\/(.+\/)?(files|downloads?|exports?|preview|starter-download)(\/|$)/,
  /^\/api\/.+[./](csv|md|pdf)$/,
  /^\/contacts\/import\/template$/,
]
/** A URL parser drops most of these, also in the middle of a scheme, before it reads the rest. */
// oxlint-disable-next-line no-control-regex
const CONTROLS = /[\u0000-\u001f\u007f-\u009f]/g

/** Whether a link from outside may be offered: a web, mail or phone address, or a place in this app. */
export function isSafeLinkHref(href: unknown): href is string {
  const text = typeof href === 'string' ? readable(href) : ''
  const scheme = SCHEME.exec(text)?.[0].toLowerCase()
  return text !== '' && (scheme === undefined || SAFE_LINKS.has(scheme))
}

/**
 * Whether a text from outside, such as an answer or a note, may link there. Whoever follows a link
 * hasn't asked for more than to see something, so at the service it has to lead to a place or a file.
 */
export function isTextLink(href: unknown): href is string {
  if (!isSafeLinkHref(href)) return false
  const page = globalThis.location
  if (![page?.host, hostOf(shellAssetUrl('/'))].includes(hostOf(href))) return true
  const { pathname } = new URL(href, page?.href)
  return pathname === page?.pathname || PLACES.some((place) => place.test(pathname))
}

/** Reads the address of a link from outside; empty for one that may not be offered. */
export const linkAddress = (value: unknown): string => (isSafeLinkHref(value) ? value : '')

/** Whether it leads to a page of the web: the whole address, not a place in this app. */
export function isWebAddress(value: unknown): value is string {
  return typeof value === 'string' && /^https?:\/\/[^/]/i.test(readable(value))
}

/** A link to what people write as their website: "acme.example" too, but no mail address or remark. */
export function webAddress(text: string | null | undefined): string | undefined {
  const written = readable(text ?? '')
  const isWhole: boolean = isWebAddress(written)
  const url = parse(isWhole ? written : `https://${written.replace(/^\/\//, '')}`)
  if (!url || url.username || url.password) return undefined
  return isWhole || (DOMAIN.test(url.hostname) && !/^\/[^/]/.test(written)) ? url.href : undefined
}

/** The address in its usual form, if it is a whole one by https and carries no name or password. */
export function httpsUrlOrNull(text: string | null | undefined): string | null {
  const url = parse(text ?? '')
  return url?.protocol === 'https:' && !url.username && !url.password ? url.href : null
}

/**
 * The address under which an image or file that the service names can be loaded: in the phone shell
 * its paths lie at the service, not beside the page. Empty for addresses that are never used.
 */
export function resolveAssetUrl(value: string | null | undefined): string {
  const address = readable(value ?? '')
  if (SAFE_ASSETS.test(address)) return address
  if (address.startsWith('//')) return `https:${address}`
  if (!address || SCHEME.test(address)) return ''
  return nativeBridge()?.assetUrl(address.replace(/^(?!\/)/, '/')) || address
}

/**
 * Reads the address of a picture or file that lies at the service, and drops all others: no stranger's
 * host learns who looks at it, and when.
 */
export function serviceAddress(value: unknown): string {
  const address = typeof value === 'string' ? readable(value) : ''
  const service = shellAssetUrl('/')
  const origins = [service, globalThis.location?.href].filter((origin) => URL.canParse(origin))
  const isOwn = SERVICE_PATH.test(address) || origins.some((origin) => hasOrigin(address, origin))
  return isOwn ? address : ''
}

/** Reads where a recording lies: at the service, or elsewhere by https. */
export const recordingAddress = (value: unknown): string =>
  serviceAddress(value) || (typeof value === 'string' && httpsUrlOrNull(value)) || ''

/** Puts values into a path so that none of them can leave its place: path`/api/files/${id}`. */
export function path(parts: TemplateStringsArray, ...values: (string | number)[]): string {
  return String.raw({ raw: parts }, ...values.map(encodePart))
}

/** Whether an address, read as a link on this page would be, has exactly this origin. */
export function hasOrigin(address: string, origin: string): boolean {
  try {
    const found = new URL(address, globalThis.location?.href).origin
    // Addresses without an origin all say "null"; that doesn't make them the same place.
    return found !== 'null' && found === new URL(origin).origin
  } catch {
    return false
  }
}

/** Where an address leads, for people to read; empty when it leads nowhere. */
export function hostOf(address: string): string {
  try {
    return new URL(address, globalThis.location?.href).host
  } catch {
    return ''
  }
}

/** In the phone shell the app's own addresses lie at the service, not beside the page. */
export function shellAssetUrl(address: string): string {
  return nativeBridge()?.assetUrl?.(address) || address
}

const readable = (address: string) => address.replace(CONTROLS, '').trim()

const parse = (address: string) => (URL.canParse(address) ? new URL(address) : null)

/** Dots alone would step up a level, and a URL parser sees through their plain encoding. */
function encodePart(value: string | number): string {
  const part = encodeURIComponent(value)
  return /^\.{1,2}$/.test(part) ? part.replaceAll('.', '%252E') : part
}
