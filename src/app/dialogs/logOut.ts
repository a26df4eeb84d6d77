import { confirmLeavePage } from '../../kit/context/index.ts'
import { goToSignIn, nativeBridge } from '../../lib/session.ts'
import { localStore } from '../../lib/storage.ts'

/** Written and removed at once when the session ends. The `storage` event notifies other tabs. */
const ENDED = 'quorvin_session_ended'
/**
 * Time limit for leaving the page. By then, other tabs have noticed the end of the session on their
 * own: they check it every minute.
 */
const MAX_UNLOAD_MS = 60_000

/**
 * Clears everything that is stored for this user, because someone else may sign in next. If the
 * user cancels because of unsaved input, nothing is cleared.
 */
export function logOut(): void {
  if (!confirmLeavePage()) return
  localStorage.clear()
  clearSessionStorage()
  // Notify other tabs only when this page unloads. The session is still valid until then, and the
  // sign-in page would redirect them back into the app.
  const notifyOtherTabs = () => {
    localStore.write(ENDED, 'yes')
    localStore.remove(ENDED)
  }
  addEventListener('pagehide', notifyOtherTabs, { once: true })
  // If the page is still open by then, the user has stopped the navigation and is still signed in.
  setTimeout(() => removeEventListener('pagehide', notifyOtherTabs), MAX_UNLOAD_MS)
  const bridge = nativeBridge()
  if (bridge) void bridge.logout()
  else window.location.assign('/logout')
}

/** Sends the user to the sign-in page, too, when they log out in another tab. */
export function watchLogout(): () => void {
  const handleStorage = ({ key, newValue }: StorageEvent) => {
    if (key !== ENDED || newValue === null) return
    clearSessionStorage()
    goToSignIn()
  }
  window.addEventListener('storage', handleStorage)
  return () => window.removeEventListener('storage', handleStorage)
}

function clearSessionStorage(): void {
  sessionStorage.clear()
  // Unsaved input is written to the session storage again when the page unloads.
  for (const eventName of ['pagehide', 'visibilitychange'])
    addEventListener(eventName, () => sessionStorage.clear())
}
