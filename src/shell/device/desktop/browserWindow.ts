import { serviceOrigin } from '../../settings.ts'

/** Popup window that simulates the phone's in-app browser. */
let popup: Window | null = null

export function openBrowserPopup(url: string, onClosed: () => void): void {
  popup = window.open(url, 'phone-browser', 'popup,width=420,height=860')
  if (!popup) throw new Error('This browser blocked the new window.')
  const closeCheck = setInterval(() => {
    if (!popup?.closed) return
    clearInterval(closeCheck)
    onClosed()
  }, 200)
}

export const closeBrowserPopup = () => popup?.close()

/**
 * Calls the listener when a page in the popup opens one of the app's own URLs, for example after
 * signing in.
 */
export function listenForAppUrls(listener: (url: string) => void): void {
  window.addEventListener('message', (event) => {
    if (event.origin !== serviceOrigin) return
    const message = String(event.data)
    if (message.startsWith('quorvin:')) listener(message)
  })
}
