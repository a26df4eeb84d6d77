import { parseUrl } from '../links/parseUrl.ts'
import { serviceOrigin } from '../settings.ts'

/** Paths on the page's own origin that belong to the service. All others are files of the app. */
const SERVICE_PATHS = ['/api/', '/chat/', '/integrations/', '/settings/']

/**
 * Returns the URL at the service for a request of the web app, or null if the request isn't meant
 * for the service.
 */
export function getServiceUrlForRequest(address: string, pageUrl: string): string | null {
  if (isRootRelativeUrl(address)) return appendPathToOrigin(serviceOrigin, address)
  const url = parseUrl(address, pageUrl)
  if (!url) return null
  const isOwn = url.origin === new URL(pageUrl).origin
  const isForService = isOwn
    ? SERVICE_PATHS.some((path) => url.pathname.startsWith(path))
    : url.origin === serviceOrigin
  return isForService ? appendPathToOrigin(serviceOrigin, url.pathname + url.search) : null
}

export const isRootRelativeUrl = (address: string) => /^\/(?!\/)/.test(address)

/**
 * Appends a path to an origin as text, because a URL parser would take a path like `/\host` for
 * another host. Returns null if the result still leads to another origin.
 */
export function appendPathToOrigin(origin: string, path: string): string | null {
  const address = origin + path
  return parseUrl(address)?.origin === origin ? address : null
}
