import { session } from '../../../lib/session.ts'
import { sessionStore } from '../../../lib/storage.ts'
import { isFields, textOf } from '../read.ts'

const KEY = 'quorvin_unsent_text'

/** Keeps what the service doesn't have yet, for the case that the page is left before. */
export function keepUnsentText(text: string): void {
  if (text) sessionStore.writeJson(KEY, { user: session().user?.id, text })
}

export const forgetUnsentText = () => sessionStore.remove(KEY)

/** Gives it back once, and to nobody else. */
export function takeUnsentText(): string | null {
  const unsent = sessionStore.readJson(KEY, isFields)
  forgetUnsentText()
  return unsent && unsent['user'] === session().user?.id ? textOf(unsent['text']) : null
}
