import { confirmLeavePage } from '../../kit/context/index.ts'
import { goToSignIn, getNativeBridge } from '../../lib/session.ts'
import { localStore } from '../../lib/storage.ts'

/**
 * Storage key that is written and removed again when the session ends. This notifies other tabs,
 * because it fires their `storage` event.
 */
const SESSION_ENDED_KEY = 'quorvin_session_ended'
/**
 * Maximum time to wait for the page to unload after a logout, which is when other tabs are
 * notified. Later, they no longer need the notification, because they check the session every
 * minute.
 */
const MAX_UNLOAD_MS = 60_000

/**
 * Logs the user out. Clears everything that the browser stores for them, because someone else may
 * sign in next. Does nothing if the user cancels because of unsaved input.
 */
export function logOut(): void {
  if (!confirmLeavePage()) return
  localStorage.clear()
  clearSessionStorageNowAndOnUnload()
  // Notify other tabs only when this page unloads. The session is still valid until then, and the
  // sign-in page would redirect them back into the app.
  const notifyOtherTabsOfLogout = () => {
    localStore.write(SESSION_ENDED_KEY, 'yes')
    localStore.remove(SESSION_ENDED_KEY)
  }
  addEventListener('pagehide', notifyOtherTabsOfLogout, { once: true })
  // If the page is still open after this time, the user has canceled the navigation and is still
  // signed in.
  setTimeout(() => removeEventListener('pagehide', notifyOtherTabsOfLogout), MAX_UNLOAD_MS)
  const bridge = getNativeBridge()
  if (bridge) void bridge.logout()
  else window.location.assign('/logout')
}

/** Opens the sign-in page in this tab, too, when the user logs out in another one. */
export function syncLogoutFromOtherTabs(): () => void {
  const handleSignOutInOtherTab = ({ key, newValue }: StorageEvent) => {
    if (key !== SESSION_ENDED_KEY || newValue === null) return
    clearSessionStorageNowAndOnUnload()
    goToSignIn()
  }
  window.addEventListener('storage', handleSignOutInOtherTab)
  return () => window.removeEventListener('storage', handleSignOutInOtherTab)
}

function clearSessionStorageNowAndOnUnload(): void {
  sessionStorage.clear()
  // Clear the storage again when the page unloads, because panels write their unsaved input to it
  // at that moment.
  for (const eventName of ['pagehide', 'visibilitychange'])
    addEventListener(eventName, () => sessionStorage.clear())
}
