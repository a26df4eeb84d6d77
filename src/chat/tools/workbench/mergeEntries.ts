import { formatDateTime, parseTimeFromService } from '../../../lib/time.ts'
import type { WorkbenchEntry } from './record.ts'

/**
 * Merges lists of workbench entries into a single sorted list. If several entries describe the same
 * thing, the best source wins:
 *
 * 1. entries that the service has recorded, which have an `id`
 * 2. entries from an answer on this page
 * 3. entries from the saved conversation, which are `historical`
 */
export function mergeWorkbenchEntries(...lists: (readonly WorkbenchEntry[])[]): WorkbenchEntry[] {
  const entries = lists.flat()
  const recordedFileIds = new Set(
    entries.filter(({ id, kind }) => id && kind === 'file').map(({ source_id }) => source_id),
  )
  const merged = new Map<string, WorkbenchEntry>()
  for (const entry of entries) {
    // Each file in the conversation has a historical entry. Skip it if the service has also recorded
    // the file. The two can have different keys, so they wouldn't be merged.
    const isFileInConversation = entry.historical && entry.relation === 'available'
    if (isFileInConversation && recordedFileIds.has(entry.source_id)) continue
    const key = workbenchEntryKey(entry)
    const existing = merged.get(key)
    merged.set(key, existing ? mergeDuplicateEntries(existing, entry) : entry)
  }
  return [...merged.values()].toSorted(compareWorkbenchEntries)
}

/** Keeps the earlier time of the two entries, which is when the thing was first used. */
function mergeDuplicateEntries(existing: WorkbenchEntry, entry: WorkbenchEntry): WorkbenchEntry {
  const preferredEntry = shouldReplaceEntry(existing, entry) ? entry : existing
  return { ...preferredEntry, created_at: getEarlierCreationTime(existing, entry) }
}

function shouldReplaceEntry(existing: WorkbenchEntry, entry: WorkbenchEntry): boolean {
  if (entry.id) return true
  if (existing.id) return false
  return Boolean(existing.historical) && !entry.historical
}

function getEarlierCreationTime(existing: WorkbenchEntry, entry: WorkbenchEntry): string {
  const existingTime = workbenchEntryTime(existing)
  if (existingTime > 0 && existingTime < workbenchEntryTime(entry)) return existing.created_at
  return entry.created_at || existing.created_at
}

/**
 * Returns a key that is the same for all workbench entries that describe the same thing, such as
 * the same file. The `key` field of an entry only identifies the entry.
 */
export function workbenchEntryKey(entry: WorkbenchEntry): string {
  const { kind, relation, title, source_id: source, hash = '' } = entry
  if (kind === 'step') return `step:${title}:${workbenchEntryTime(entry)}`
  return [relation === 'output' ? 'output' : 'source', kind, source, hash].join(':')
}

function compareWorkbenchEntries(a: WorkbenchEntry, b: WorkbenchEntry): number {
  return (
    workbenchEntryTime(a) - workbenchEntryTime(b) ||
    (a.sequence ?? 0) - (b.sequence ?? 0) ||
    getEntrySortKey(a).localeCompare(getEntrySortKey(b), undefined, { numeric: true })
  )
}

const getEntrySortKey = ({ key, id, source_id: source }: WorkbenchEntry) =>
  key || String(id ?? source)

/** Returns the time of a workbench entry in milliseconds, or 0 if it can't be read. */
function workbenchEntryTime({ created_at: text }: WorkbenchEntry): number {
  // The service's UTC times have a space between date and time: "2025-03-01 14:05:09". A time with a
  // "T" is in ISO format, in which a time without a time zone is local.
  const ifNoZone = text.includes('T') ? 'local' : 'utc'
  return parseTimeFromService(text, { ifNoZone })?.getTime() ?? 0
}

/** Returns the date and time of a workbench entry as text. Empty if the entry has no time. */
export function formatEntryTime(entry: WorkbenchEntry): string {
  const time = workbenchEntryTime(entry)
  return time ? formatDateTime(time) : ''
}
