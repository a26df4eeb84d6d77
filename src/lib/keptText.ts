import { session } from './session.ts'
import { sessionStore } from './storage.ts'

export interface KeptText {
  /** Replaces what was kept before; an empty text leaves nothing. */
  keep(text: string): void
  /** Gives it back once, and to nobody else. */
  take(): string | null
}

/** A text that the user gets back when the page is left and comes again. */
export function keptText(key: string): KeptText {
  return {
    keep(text) {
      if (text) sessionStore.writeJson(key, { user: session().user?.id, text })
      else sessionStore.remove(key)
    },
    take() {
      const kept = sessionStore.readJson(key, isKept)
      sessionStore.remove(key)
      return kept && kept.user === session().user?.id ? kept.text : null
    },
  }
}

const isKept = (value: unknown): value is { user?: number; text: string } =>
  typeof value === 'object' && value !== null && 'text' in value && typeof value.text === 'string'
