import { confirmReloadOnIos } from '../kit/context/leavePage.ts'
import { shell } from './state.ts'

/**
 * Time in milliseconds to wait for a navigation. If the page still exists after that, the user has
 * canceled it.
 */
const LEAVING_MS = 5000

/** Loads the app at another one of its URLs, even if only the part after "#" differs. */
export function loadAppPage(address: string): void {
  if (!confirmReloadOnIos()) return
  const target = new URL(address, location.href)
  const isSamePage = target.href.split('#')[0] === location.href.split('#')[0]
  shell.isLeaving = true
  location.assign(target)
  if (isSamePage && target.hash) location.reload()
  // Reset the state if the page still exists after a while. The browser may also have asked for
  // confirmation, and the user may have chosen to stay.
  setTimeout(() => {
    shell.isLeaving = false
  }, LEAVING_MS)
}

/** Reloads the app, unless the user wants to keep unsaved input. */
export function confirmAndReloadApp(): void {
  if (confirmReloadOnIos()) location.reload()
}
