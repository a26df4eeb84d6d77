import { isSafeLinkHref } from './links.ts'
import { getUrlHost, shellAssetUrl } from './serviceUrls.ts'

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
