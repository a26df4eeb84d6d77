import { device } from '../device/native.ts'
import { getLinkDestination } from './clickedLink.ts'
import { openChatPageOrWebsite, openWebsite } from './website.ts'

/**
 * Opens clicked links in the app or in the in-app browser. Listens on the document, so that the web
 * app can handle a click first.
 */
export function installLinkClickHandler(): void {
  document.addEventListener('click', (event) => {
    const target = event.target instanceof Element ? event.target : null
    const href = target?.closest('a[href]')?.getAttribute('href')
    const { ctrlKey, metaKey, shiftKey, altKey } = event
    if (!href || event.defaultPrevented || ctrlKey || metaKey || shiftKey || altKey) return
    const destination = getLinkDestination(href, device.platform)
    if (destination === 'web view') return
    event.preventDefault()
    if (destination === 'app') openChatPageOrWebsite(href)
    else openWebsite(href).catch((error: Error) => window.alert(error.message))
  })
}
