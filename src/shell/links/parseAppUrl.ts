import type { Platform } from '../device/device.ts'
import { parseUrl } from './parseUrl.ts'

/**
 * Parses a URL with the app's own scheme: `quorvin://thread/12` has the host "thread" and the path
 * "/12".
 */
export function parseAppUrl(
  text: string,
  platform: Platform,
): { host: string; path: string } | null {
  const url = parseUrl(text)
  if (url?.protocol !== 'quorvin:') return null
  // In older Android web views, URLs with an unknown scheme have no host, so read it from the path.
  const parts = platform === 'android' && !url.host && /^\/\/([^/]+)(.*)$/.exec(url.pathname)
  return parts
    ? { host: parts[1] ?? '', path: parts[2] ?? '' }
    : { host: url.host, path: url.pathname }
}
