import type { SessionUser } from '../../lib/session.ts'
import { localStore } from '../../lib/storage.ts'

const OWNER = 'qv_phone_user'

/** Drafts outlive a session that the service ended. The next user of the phone must not find them. */
export function keepStorageFor(user: SessionUser | undefined): void {
  const id = String(user?.id)
  const owner = localStore.read(OWNER)
  if (owner !== null && owner !== id) forgetStorage()
  localStore.write(OWNER, id)
}

export function forgetStorage(): void {
  localStorage.clear()
  sessionStorage.clear()
}
