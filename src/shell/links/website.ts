import { device } from '../device/native.ts'
import { goTo } from '../page.ts'
import { authorizeUrl } from '../session/authorizeUrl.ts'
import { serviceOrigin, webOrigin } from '../settings.ts'
import { shell } from '../state.ts'
import { isChatPage } from './clickedLink.ts'
import { parseUrl } from './parseUrl.ts'

const INSECURE = 'That link cannot be opened securely.'

/** The app's own page loads anew at the link; everything else opens outside the web view. */
export function navigate(address: string): void {
  const url = parseUrl(address, webOrigin)
  if (url && isChatPage(url)) goTo(`./${url.search}${url.hash}`)
  else openWebsite(address).catch((error: Error) => window.alert(error.message))
}

/** Pages of the service open signed in. */
export async function openWebsite(address: string): Promise<void> {
  const url = parseUrl(address, webOrigin)
  const isOurs = url?.origin === serviceOrigin
  if (!url || (url.protocol !== 'https:' && !isOurs)) throw new Error(INSECURE)
  if (isOurs && device.platform === 'android' && url.pathname === '/privacy')
    url.pathname = '/privacy-policy'
  shell.hasOpenedWebsite = true
  if (!isOurs) return device.browser.open(url.href)
  // Two slashes or a backslash at its start would lead the signed-in page to another host.
  const path = url.pathname.replace(/^[/\\]*/, '/')
  const signedIn = await authorizeUrl(path + url.search)
  await device.browser.open(signedIn.url, { fullScreen: true })
}
