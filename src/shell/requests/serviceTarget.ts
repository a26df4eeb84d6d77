import { parseUrl } from '../links/parseUrl.ts'
import { serviceOrigin } from '../settings.ts'

/** What the page's own origin stands for the service with; its other addresses are the app's files. */
const SERVICE_PATHS = ['/api/', '/chat/', '/integrations/', '/settings/']

/** Where a request of the web app goes at the service, or null when it isn't meant for the service. */
export function serviceTarget(address: string, page: string): string | null {
  if (isRootRelative(address)) return atOrigin(serviceOrigin, address)
  const url = parseUrl(address, page)
  if (!url) return null
  const isOwn = url.origin === new URL(page).origin
  const isMeant = isOwn
    ? SERVICE_PATHS.some((path) => url.pathname.startsWith(path))
    : url.origin === serviceOrigin
  return isMeant ? atOrigin(serviceOrigin, url.pathname + url.search) : null
}

export const isRootRelative = (address: string) => /^\/(?!\/)/.test(address)

/**
 * Puts a path behind an origin as text: to a parser a path like `/\host` would name another host.
 * Whatever still ends up elsewhere counts as no address of this origin.
 */
export function atOrigin(origin: string, path: string): string | null {
  const address = origin + path
  return parseUrl(address)?.origin === origin ? address : null
}
