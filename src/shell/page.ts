import { confirmReload } from '../kit/context/leavePage.ts'
import { shell } from './state.ts'

/** By then a page that leaves is gone. */
const LEAVING_MS = 5000

/** Loads the app at another address of its own, also when only the part behind "#" differs. */
export function goTo(address: string): void {
  if (!confirmReload()) return
  const target = new URL(address, location.href)
  const isSamePage = target.href.split('#')[0] === location.href.split('#')[0]
  shell.isLeaving = true
  location.assign(target)
  if (isSamePage && target.hash) location.reload()
  // The browser has asked, too, and the user may have chosen to stay.
  setTimeout(() => {
    shell.isLeaving = false
  }, LEAVING_MS)
}

/** Starts the app again where it is, unless the user wants to keep what is typed. */
export function startAnew(): void {
  if (confirmReload()) location.reload()
}
