import { device } from '../device/native.ts'
import { loadAppPage } from '../page.ts'
import { buildAuthorizationRequest } from '../session/authorizeUrl.ts'
import { serviceOrigin, webOrigin } from '../settings.ts'
import { shell } from '../state.ts'
import { isChatPage } from './clickedLink.ts'
import { parseUrl } from './parseUrl.ts'

const INSECURE = 'That link cannot be opened securely.'

/**
 * Opens an address. If it belongs to the app itself, the app reloads and opens it. All other
 * addresses open in the in-app browser.
 */
export function openChatPageOrWebsite(address: string): void {
  const url = parseUrl(address, webOrigin)
  if (url && isChatPage(url)) loadAppPage(`./${url.search}${url.hash}`)
  else openWebsite(address).catch((error: Error) => window.alert(error.message))
}

/** Opens a page in the in-app browser. On pages of the service, the user is signed in. */
export async function openWebsite(address: string): Promise<void> {
  const url = parseUrl(address, webOrigin)
  const isOnService = url?.origin === serviceOrigin
  if (!url || (url.protocol !== 'https:' && !isOnService)) throw new Error(INSECURE)
  if (isOnService && device.platform === 'android' && url.pathname === '/privacy')
    url.pathname = '/privacy-policy'
  shell.hasOpenedWebsite = true
  if (!isOnService) return device.browser.open(url.href)
  // Make sure that the path begins with exactly one slash. Two slashes or a backslash would send
  // the signed-in user to another host.
  const path = url.pathname.replace(/^[/\\]*/, '/')
  const signedIn = await buildAuthorizationRequest(path + url.search)
  await device.browser.open(signedIn.url, { fullScreen: true })
}
