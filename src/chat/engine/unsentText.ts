import { session } from '../../lib/session.ts'
import { sessionStore } from '../../lib/storage.ts'
import { isFields, textOf } from './read.ts'

const KEY = 'quorvin_unsent_text'

/** Keeps what could not leave because the session had ended, for the time of the sign-in. */
export function keepUnsentText(text: string): void {
  if (text) sessionStore.writeJson(KEY, { user: session().user?.id, text })
}

/** Gives it back once, and to nobody else. */
export function takeUnsentText(): string | null {
  const unsent = sessionStore.readJson(KEY, isFields)
  sessionStore.remove(KEY)
  return unsent && unsent['user'] === session().user?.id ? textOf(unsent['text']) : null
}
