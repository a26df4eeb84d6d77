import type { Query } from '../../../lib/http.ts'
import { mergeWorkbenchEntries } from './mergeEntries.ts'
import type { WorkbenchEntry, WorkbenchRecord } from './record.ts'

/**
 * What to load, and whether the user has asked for it. "Entries" are the recorded work. The
 * "history" lists what the saved conversation contains, such as its files.
 */
export type LoadMode =
  /** The latest entries and the history. */
  | 'all'
  | 'allInBackground'
  /** The latest entries, without the history. */
  | 'latestInBackground'
  /** The next page of older entries. */
  | 'olderEntries'
  /** The next page of the history. */
  | 'olderHistory'

/** Modes that the app uses automatically. They don't show a loading state. */
export const BACKGROUND_MODES: readonly LoadMode[] = ['allInBackground', 'latestInBackground']

/** Returns the query parameters that request the part of the record which the mode loads. */
export function getWorkbenchLoadQuery(mode: LoadMode, record: WorkbenchRecord | null): Query {
  switch (mode) {
    case 'latestInBackground':
      // Keep the history that has already loaded. If no record has loaded yet, load the history,
      // too.
      return record ? { include_history: 0 } : {}
    case 'olderEntries':
      return { cursor: record?.next_cursor || null, include_history: 0 }
    case 'olderHistory':
      return { history_cursor: record?.history?.next_cursor || null }
    case 'all':
    case 'allInBackground':
      return {}
  }
}

/**
 * Merges the response into the displayed record, because most modes load only a part of it.
 * `shouldKeepOlderEntries` only matters for `latestInBackground`, whose response replaces all
 * displayed entries otherwise.
 */
export function mergeWorkbenchRecord(
  mode: LoadMode,
  current: WorkbenchRecord | null,
  response: WorkbenchRecord,
  shouldKeepOlderEntries: boolean,
): WorkbenchRecord {
  if (!current) return response
  switch (mode) {
    case 'latestInBackground':
      return {
        ...response,
        history: current.history,
        ...(shouldKeepOlderEntries && mergeKeepingOlderEntries(current, response)),
      }
    case 'olderEntries':
      return {
        ...response,
        entries: mergeWorkbenchEntries(current.entries, response.entries),
        history: current.history,
      }
    case 'olderHistory': {
      const { history } = response
      if (!history) return current
      const entries = mergeWorkbenchEntries(current.history?.entries ?? [], history.entries)
      return { ...current, history: { ...history, entries } }
    }
    case 'all':
    case 'allInBackground':
      return response
  }
}

/**
 * Whether the next `latestInBackground` update has to keep older entries, after the record was
 * loaded with this mode. `shouldKeepBefore` is the value before that.
 */
export function shouldKeepOlderEntriesAfterLoad(
  mode: LoadMode,
  shouldKeepBefore: boolean,
): boolean {
  switch (mode) {
    case 'latestInBackground':
      return shouldKeepBefore
    case 'olderEntries':
      return true
    case 'olderHistory':
      // This mode keeps all loaded entries, which may include older ones.
      return true
    case 'all':
    case 'allInBackground':
      return false
  }
}

/**
 * Merges an update into the record. The update replaces the newest page, but older pages that the
 * user has loaded are kept, and so is their cursor.
 */
function mergeKeepingOlderEntries(
  current: WorkbenchRecord,
  response: WorkbenchRecord,
): Partial<WorkbenchRecord> {
  // Entries without an ID count as new, so the update replaces them.
  const getEntryId = ({ id = Infinity }: WorkbenchEntry) => id
  const oldest = Math.min(...response.entries.map(getEntryId))
  const older = current.entries.filter((entry) => getEntryId(entry) < oldest)
  return {
    entries: mergeWorkbenchEntries(older, response.entries),
    has_more: current.has_more,
    next_cursor: current.next_cursor,
  }
}
