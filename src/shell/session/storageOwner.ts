import { hasUserChanged } from '../../lib/currentUser.ts'

/**
 * Clears the storage if another user has signed in: drafts are kept when the service ends a
 * session.
 */
export function forgetLastUser(): void {
  if (hasUserChanged()) forgetStorage()
}

export function forgetStorage(): void {
  localStorage.clear()
  sessionStorage.clear()
}
