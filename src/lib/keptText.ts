import { session } from './session.ts'
import { sessionStore } from './storage.ts'

export interface KeptText {
  /** Replaces the stored text. An empty text removes it. */
  keep(text: string): void
  /** Returns the text once, and only to the user who stored it. */
  take(): string | null
}

/** Stores a text that the user gets back after leaving the page and returning. */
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
