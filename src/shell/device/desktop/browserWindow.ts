import { serviceOrigin } from '../../settings.ts'

/** The in-app browser, as a popup window. */
let opened: Window | null = null

export function openWindow(url: string, onClosed: () => void): void {
  opened = window.open(url, 'phone-browser', 'popup,width=420,height=860')
  if (!opened) throw new Error('This browser won’t open any more windows.')
  const watch = setInterval(() => {
    if (!opened?.closed) return
    clearInterval(watch)
    onClosed()
  }, 200)
}

export const closeWindow = () => opened?.close()

/** Calls the listener when a page in the popup leads back into the app. */
export function onAppUrl(listener: (url: string) => void): void {
  window.addEventListener('message', (event) => {
    if (event.origin !== serviceOrigin) return
    const said = String(event.data)
    if (said.startsWith('quorvin:')) listener(said)
  })
}
