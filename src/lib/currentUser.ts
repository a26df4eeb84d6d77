import { session } from './session.ts'
import { localStore } from './storage.ts'

/** The id of whoever has signed in last; with a "!" before it, of whom that no longer is. */
const KEY = 'quorvin_user'

/** Tells the browser's other tabs that this page's user is signed in, or no longer. */
export function noteUser(isSignedIn = true): void {
  const id = session().user?.id
  if (id) localStore.write(KEY, `${isSignedIn ? '' : '!'}${id}`)
}

/** Somebody else has signed in since: whatever this page asked for would be theirs. */
export function hasUserChanged(): boolean {
  const id = session().user?.id
  const noted = localStore.read(KEY)
  if (!id || !noted) return false
  return noted.startsWith('!') ? noted === `!${id}` : noted !== String(id)
}
