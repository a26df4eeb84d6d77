import type { Platform } from '../device/device.ts'
import { isRootRelativeUrl } from '../requests/serviceTarget.ts'
import { webOrigin } from '../settings.ts'
import { parseUrl } from './parseUrl.ts'

/**
 * Paths of pages and downloads that open in the in-app browser, because the web view of the phone
 * app can't show them.
 */
const OUTSIDE_PATHS = [
  '/settings/integrations/',
  '/integrations/',
  '/auth/',
  '/google-',
  '/mfa/',
  '/api/files/',
  '/api/contact-exchange/download/',
  '/contacts/import/template',
  '/chat/file/',
  '/files/',
  '/storage/',
  '/downloads/',
  '/admin/',
  '/company',
  '/blog',
]
const OUTSIDE_ON_ANDROID = ['/terms', '/privacy', '/delete-account', '/delete-data']

/** Returns what opens a clicked link: the app itself, the in-app browser or the web view. */
export function getLinkDestination(
  href: string,
  platform: Platform,
): 'app' | 'website' | 'web view' {
  if (/^(#|blob:|mailto:|tel:|$)/i.test(href)) return 'web view'
  const url = parseUrl(href, webOrigin)
  if (!url) return 'web view'
  if (isChatPage(url)) return 'app'
  if (url.origin !== webOrigin) return url.protocol === 'https:' ? 'website' : 'web view'
  // Open all other paths in the in-app browser. The web view only has the app's own page, so they
  // would just restart the app.
  if (isRootRelativeUrl(href) && url.pathname !== '/') return 'website'
  const outside = [...(platform === 'android' ? OUTSIDE_ON_ANDROID : []), ...OUTSIDE_PATHS]
  return outside.some((path) => url.pathname.startsWith(path)) ? 'website' : 'web view'
}

export const isChatPage = ({ origin, pathname }: URL) =>
  origin === webOrigin && pathname === '/v2/chat'
