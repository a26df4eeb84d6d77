import { nativeBridge } from './session.ts'

const SAFE_LINKS = new Set(['http:', 'https:', 'mailto:', 'tel:'])
// What a URL parser drops before it looks at the scheme.
// oxlint-disable-next-line no-control-regex
const IGNORED = /[\u0000-\u0020\u007f-\u009f]/g

/** Whether a link from outside may be offered: a web, mail or phone address, or a place in this app. */
export function isSafeLinkHref(href: unknown): href is string {
  if (typeof href !== 'string') return false
  const text = href.replace(IGNORED, '')
  if (!text) return false
  const scheme = /^[a-z][a-z0-9+.-]*:/i.exec(text)?.[0]
  return scheme === undefined || SAFE_LINKS.has(scheme.toLowerCase())
}

/** Puts values into a path so that none of them can leave its place: path`/api/files/${id}`. */
export function path(parts: TemplateStringsArray, ...values: (string | number)[]): string {
  return String.raw({ raw: parts }, ...values.map((value) => encodeURIComponent(value)))
}

export function hasOrigin(address: string, origin: string): boolean {
  try {
    return new URL(address, globalThis.location?.href).origin === new URL(origin).origin
  } catch {
    return false
  }
}

/** In the phone shell the app's own addresses lie at the service, not beside the page. */
export function shellAssetUrl(address: string): string {
  return nativeBridge()?.assetUrl?.(address) || address
}
