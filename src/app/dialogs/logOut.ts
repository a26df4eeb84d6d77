import { confirmLeavePage } from '../../kit/context/index.ts'
import { goToSignIn, nativeBridge } from '../../lib/session.ts'
import { localStore } from '../../lib/storage.ts'

/** Is written for a moment when the session has ended, for the browser's other tabs. */
const ENDED = 'quorvin_session_ended'
/** After a minute the other tabs have noticed the end of a session by themselves. */
const MAX_WAY_MS = 60_000

/** Nothing of this user may stay for the next one; whoever stays after all loses nothing. */
export function logOut(): void {
  if (!confirmLeavePage()) return
  localStorage.clear()
  forgetTyped()
  // Not before: whoever is still signed in is sent from the sign-in page back into the app.
  const tell = () => {
    localStore.write(ENDED, 'yes')
    localStore.remove(ENDED)
  }
  addEventListener('pagehide', tell, { once: true })
  // Who is still here by then has stopped the browser, and stays signed in.
  setTimeout(() => removeEventListener('pagehide', tell), MAX_WAY_MS)
  const bridge = nativeBridge()
  if (bridge) void bridge.logout()
  else window.location.assign('/logout')
}

/** Leaves, too, when the user logs out in another tab. */
export function followLogOut(): () => void {
  const hear = ({ key, newValue }: StorageEvent) => {
    if (key !== ENDED || newValue === null) return
    forgetTyped()
    goToSignIn()
  }
  window.addEventListener('storage', hear)
  return () => window.removeEventListener('storage', hear)
}

function forgetTyped(): void {
  sessionStorage.clear()
  // It is written there again as the page goes.
  for (const moment of ['pagehide', 'visibilitychange'])
    addEventListener(moment, () => sessionStorage.clear())
}
