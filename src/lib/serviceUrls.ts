import { getNativeBridge, isNativeApp } from './session.ts'

/**
 * Matches paths on the service, such as "/api/files". "//" and "/\\" at the start aren't allowed,
 * because browsers treat what follows as another host.
 */
export const SERVICE_PATH = /^\/(?![/\\])/

/** Inserts values into a path so that they can't change its structure: path`/api/files/${id}`. */
export function path(parts: TemplateStringsArray, ...values: (string | number)[]): string {
  return String.raw({ raw: parts }, ...values.map(encodePathSegment))
}

/**
 * Encodes a value for use in a path. "." and ".." would lead to another folder. URL parsers also
 * recognize them if they are encoded once, so they are encoded twice.
 */
function encodePathSegment(value: string | number): string {
  const part = encodeURIComponent(value)
  return /^\.{1,2}$/.test(part) ? part.replaceAll('.', '%252E') : part
}

/**
 * Returns the address for a path on the service, such as "/images/help.webp". In a browser, this is
 * the path itself. In the phone app, the path alone would lead to the app's own files.
 */
export function shellAssetUrl(address: string): string {
  return getNativeBridge()?.assetUrl?.(address) || address
}

const SAFE_ASSETS = /^(https?:|data:image\/|blob:)/i

/**
 * Returns the URL for loading an image or file whose address the service has sent. In the phone
 * app, paths lead to the service instead of the app's own files. Empty if the address isn't safe.
 */
export function resolveAssetUrl(value: string | null | undefined): string {
  const address = removeControlCharacters(value ?? '')
  if (SAFE_ASSETS.test(address)) return address
  if (address.startsWith('//')) return `https:${address}`
  if (!address || SCHEME.test(address)) return ''
  return isNativeApp() ? shellAssetUrl(address.replace(/^(?!\/)/, '/')) : address
}

/**
 * Returns the address of an image or file if it is on the service, and an empty text otherwise.
 * Loading a file from another host would reveal to that host who looks at it, and when.
 */
export function getUrlIfOnService(value: unknown): string {
  const address = typeof value === 'string' ? removeControlCharacters(value) : ''
  const isOnService =
    SERVICE_PATH.test(address) || getServiceOrigins().some((origin) => hasOrigin(address, origin))
  return isOnService ? address : ''
}

/** Returns the origin of this page and, in the phone app, that of the service, as complete URLs. */
function getServiceOrigins(): string[] {
  // In a browser, this is only "/", which the filter removes.
  const serviceUrl = shellAssetUrl('/')
  return [serviceUrl, globalThis.location?.href].filter((url) => URL.canParse(url))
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

/** Matches the scheme of an address, such as "https:" or "mailto:". */
export const SCHEME = /^[a-z][a-z0-9+.-]*:/i

/**
 * Removes control characters. Do this before checking an address, because URL parsers remove most
 * of them, even within the scheme.
 */
export const removeControlCharacters = (address: string) => address.replace(CONTROLS, '').trim()

// oxlint-disable-next-line no-control-regex
const CONTROLS = /[\u0000-\u001f\u007f-\u009f]/g
