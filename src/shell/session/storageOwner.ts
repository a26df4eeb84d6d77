import { hasUserChanged } from '../../lib/currentUser.ts'

/** Drafts outlive a session that the service ended. The next user of the phone must not find them. */
export function forgetLastUser(): void {
  if (hasUserChanged()) forgetStorage()
}

export function forgetStorage(): void {
  localStorage.clear()
  sessionStorage.clear()
}
