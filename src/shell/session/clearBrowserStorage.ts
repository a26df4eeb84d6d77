import { hasUserChanged } from '../../lib/currentUser.ts'

/**
 * Clears the storage if another user has signed in. It can still contain drafts of the last user,
 * because they are kept when the service ends a session.
 */
export function clearStorageIfUserChanged(): void {
  if (hasUserChanged()) clearBrowserStorage()
}

export function clearBrowserStorage(): void {
  localStorage.clear()
  sessionStorage.clear()
}
