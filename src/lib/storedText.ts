import { getSession } from './session.ts'
import { sessionStore } from './storage.ts'

export interface TextStore {
  /** Replaces the stored text. An empty text removes it. */
  save(text: string): void
  /** Returns the stored text and removes it. Returns null if a different user has stored it. */
  take(): string | null
}

/**
 * Stores a text in the browser, so that the user gets it back after leaving the page and returning.
 */
export function createTextStoreForUser(key: string): TextStore {
  return {
    save(text) {
      if (text) sessionStore.writeJson(key, { user: getSession().user?.id, text })
      else sessionStore.remove(key)
    },
    take() {
      const stored = sessionStore.readJson(key, isStoredText)
      sessionStore.remove(key)
      return stored && stored.user === getSession().user?.id ? stored.text : null
    },
  }
}

const isStoredText = (value: unknown): value is { user?: number; text: string } =>
  typeof value === 'object' && value !== null && 'text' in value && typeof value.text === 'string'
