import { confirmReloadOnIos } from '../kit/context/leavePage.ts'
import { shell } from './state.ts'

/**
 * Time in milliseconds to wait for a navigation. If the page still exists after that, the user has
 * canceled it.
 */
const LEAVING_MS = 5000

/**
 * Navigates to another URL of the app and always reloads the page, even if only the part after "#"
 * differs.
 */
export function loadAppPage(address: string): void {
  if (!confirmReloadOnIos()) return
  const target = new URL(address, location.href)
  const isSamePage = target.href.split('#')[0] === location.href.split('#')[0]
  shell.isLeaving = true
  location.assign(target)
  if (isSamePage && target.hash) location.reload()
  // Reset the state if the page still exists after a while. In that case, the browser has asked for
  // confirmation, and the user has chosen to stay.
  setTimeout(() => {
    shell.isLeaving = false
  }, LEAVING_MS)
}

/** Reloads the app, unless the user wants to keep unsaved input. */
export function confirmAndReloadApp(): void {
  if (confirmReloadOnIos()) location.reload()
}
