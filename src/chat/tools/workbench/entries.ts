import { formatDateTime, parseTimeFromService } from '../../../lib/time.ts'
import type { WorkbenchEntry } from './record.ts'

type Entries = readonly WorkbenchEntry[]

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

function compareWorkbenchEntries(a: WorkbenchEntry, b: WorkbenchEntry): number {
  return (
    workbenchEntryTime(a) - workbenchEntryTime(b) ||
    (a.sequence ?? 0) - (b.sequence ?? 0) ||
    getEntrySortKey(a).localeCompare(getEntrySortKey(b), undefined, { numeric: true })
  )
}

const getEntrySortKey = ({ key, id, source_id: source }: WorkbenchEntry) =>
  key || String(id ?? source)

/**
 * Returns a key that is the same for all workbench entries that describe the same thing, such as
 * the same file.
 */
export function workbenchEntryKey(entry: WorkbenchEntry): string {
  const { kind, relation, title, source_id: source, hash = '' } = entry
  if (kind === 'step') return `step:${title}:${workbenchEntryTime(entry)}`
  return [relation === 'output' ? 'output' : 'source', kind, source, hash].join(':')
}

/**
 * Merges lists of workbench entries into a single sorted list. Entries that the service has
 * recorded take priority.
 */
export function mergeWorkbenchEntries(...lists: Entries[]): WorkbenchEntry[] {
  const all = lists.flat()
  const recordedFiles = new Set(
    all.flatMap(({ id, kind, source_id: source }) => (id && kind === 'file' ? source : [])),
  )
  const merged = new Map<string, WorkbenchEntry>()
  for (const entry of all) {
    // Skip the conversation's own entry for a file that the service has recorded.
    const isFromConversation = entry.historical && entry.relation === 'available'
    if (isFromConversation && recordedFiles.has(entry.source_id)) continue
    const key = workbenchEntryKey(entry)
    const existing = merged.get(key)
    merged.set(key, existing ? mergeDuplicateEntries(existing, entry) : entry)
  }
  return [...merged.values()].toSorted(compareWorkbenchEntries)
}

/**
 * Merges two entries that describe the same thing. The earlier time is kept, which is when it was
 * first used.
 */
function mergeDuplicateEntries(existing: WorkbenchEntry, entry: WorkbenchEntry): WorkbenchEntry {
  const preferredEntry = shouldReplaceEntry(existing, entry) ? entry : existing
  return { ...preferredEntry, created_at: getEarlierCreationTime(existing, entry) }
}

/** Entries that the service has recorded take priority, and those of the conversation come last. */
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

export interface WorkbenchView {
  outputs: Entries
  files: Entries
  memory: Entries
  web: Entries
  /** Steps of the work, oldest first. */
  steps: Entries
}

export function groupWorkbenchEntries(...lists: Entries[]): WorkbenchView {
  const mergedEntries = mergeWorkbenchEntries(...lists)
  // Only now add the sources, so that those of replaced entries are left out. This needs a second
  // merge, because a source can also have its own entry.
  const entries = mergeWorkbenchEntries(
    mergedEntries,
    mergedEntries.flatMap(({ sources = [] }) => sources),
  )
  const operationsWithSteps = new Set(
    entries.flatMap(({ kind, operation_id: operation }) => (kind === 'step' ? operation : [])),
  )
  const isFileEntry = ({ kind, source_group: group }: WorkbenchEntry) =>
    kind === 'file' || (kind === 'artifact' && group !== 'web')
  return {
    outputs: entries.filter(({ relation }) => relation === 'output'),
    files: entries.filter((entry) => isFileEntry(entry) && entry.relation !== 'output'),
    memory: entries.filter(({ kind }) => kind === 'memory'),
    web: removeDuplicatePages(entries.filter(({ kind }) => kind === 'web')),
    steps: entries.filter(
      ({ kind, source_id: source }) =>
        kind === 'step' || (kind === 'operation' && !operationsWithSteps.has(source)),
    ),
  }
}

function removeDuplicatePages(pages: Entries): Entries {
  const seen = new Set<string>()
  return pages.filter(({ url, source_id: source }) => {
    const address = url || source
    if (seen.has(address)) return false
    seen.add(address)
    return true
  })
}

export function personaLabel(persona: string): string {
  if (persona.toLowerCase() === 'quorvin') return 'Quorvin'
  return persona.charAt(0).toUpperCase() + persona.slice(1)
}

/** Returns who has created the workbench entries, for headings such as "What Quorvin Made". */
export function workbenchMakerLabel(entries: Entries, personaName: string): string {
  if (entries.length === 0) return personaName
  const [firstPersona, ...otherPersonas] = new Set(
    entries.map(({ creator_persona: persona }) => persona),
  )
  return firstPersona && otherPersonas.length === 0 ? personaLabel(firstPersona) : 'Quorvin'
}
