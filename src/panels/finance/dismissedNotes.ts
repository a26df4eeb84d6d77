import { localStore } from '../../lib/storage.ts'

const DISMISSED_NOTES_KEY = 'qv-finance-dismissed-notes'

/**
 * Returns the ids of the information notes that the user has dismissed in this panel. The device
 * stores the latest 100.
 */
export const loadDismissedNoteIds = (): string[] =>
  (localStore.readJson(DISMISSED_NOTES_KEY, Array.isArray) ?? []).filter(
    (id) => typeof id === 'string',
  )

/** Returns the ids of all dismissed notes, including the new one, and stores them. */
export function dismissFinanceNote(dismissedIds: readonly string[], id: string): string[] {
  const next = dismissedIds.includes(id) ? [...dismissedIds] : [...dismissedIds, id]
  localStore.writeJson(DISMISSED_NOTES_KEY, next.slice(-100))
  return next
}
