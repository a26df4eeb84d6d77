import { hasUserChanged } from '../../lib/currentUser.ts'

/**
 * Clears the storage if another user has signed in: drafts are kept when the service ends a
 * session.
 */
export function clearStorageOfOtherUser(): void {
  if (hasUserChanged()) clearStorage()
}

export function clearStorage(): void {
  localStorage.clear()
  sessionStorage.clear()
}
