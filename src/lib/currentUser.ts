import { getSession } from './session.ts'
import { localStore } from './storage.ts'

/**
 * Storage key for the id of the user who signed in last. The id begins with "!" once a super admin
 * has stopped impersonating that user.
 */
const LAST_USER_KEY = 'quorvin_user'

/** Lets the browser's other tabs know that this page's user is signed in, or no longer is. */
export function storeSignInState(isSignedIn = true): void {
  const id = getSession().user?.id
  if (id) localStore.write(LAST_USER_KEY, `${isSignedIn ? '' : '!'}${id}`)
}

/**
 * Whether a different user has signed in, for example in another tab, since the page was loaded.
 * This page's requests would then be sent for that user.
 */
export function hasUserChanged(): boolean {
  const id = getSession().user?.id
  const storedUser = localStore.read(LAST_USER_KEY)
  if (!id || !storedUser) return false
  // If a user is no longer signed in, this only affects that user's pages.
  const isSignedOut = storedUser.startsWith('!')
  return isSignedOut ? storedUser === `!${id}` : storedUser !== String(id)
}
