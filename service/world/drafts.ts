import { randomUUID } from 'node:crypto'
import { refuse } from './refusal.ts'

/**
 * Stores texts that the service has prepared for the user to review. A later request to save or
 * send one refers to it by its token, which can only be used once.
 */
export function createDraftStore<Draft>() {
  const drafts = new Map<string, Draft>()
  return {
    add(draft: Draft): string {
      const token = randomUUID()
      drafts.set(token, draft)
      return token
    },
    get(token: unknown): Draft {
      const draft = drafts.get(String(token))
      if (!draft) throw refuse(409, 'This draft has expired. Close it and prepare a new one.')
      return draft
    },
    remove: (token: unknown) => void drafts.delete(String(token)),
  }
}
