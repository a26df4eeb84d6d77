import { resumeApp } from '../resumeApp.ts'
import { device } from '../device/native.ts'
import { goTo } from '../page.ts'
import { getAccessToken } from '../session/identity.ts'
import { appAddress, parseDeepLink } from './deepLinks.ts'
import { rememberOpened } from './openedUrls.ts'

/** True when the address was a link with something to do, and that is done. */
export async function openDeepLink(url: string): Promise<boolean> {
  const link = parseDeepLink(url, device.platform)
  if (!link) return false
  if (link.share) {
    await resumeApp()
    return true
  }
  const address = appAddress(link)
  if (!address) return false
  await rememberOpened(url)
  if (await getAccessToken()) goTo(address)
  else await device.secrets.write('pending_deep_link', address)
  return true
}
