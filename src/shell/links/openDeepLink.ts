import { refreshSessionAndAttachSharedFiles } from '../refreshSessionAndAttachSharedFiles.ts'
import { device } from '../device/native.ts'
import { loadAppPage } from '../page.ts'
import { getAccessToken } from '../session/identity.ts'
import { getAppPageUrl, parseDeepLink } from './deepLinks.ts'
import { rememberOpenedUrl } from './openedUrls.ts'

/**
 * Opens a link that leads into the app. Returns false if the URL isn't such a link or names nothing
 * to open.
 */
export async function openDeepLink(url: string): Promise<boolean> {
  const link = parseDeepLink(url, device.platform)
  if (!link) return false
  if (link.share) {
    await refreshSessionAndAttachSharedFiles()
    return true
  }
  const address = getAppPageUrl(link)
  if (!address) return false
  await rememberOpenedUrl(url)
  if (await getAccessToken()) loadAppPage(address)
  else await device.secrets.write('pending_deep_link', address)
  return true
}
