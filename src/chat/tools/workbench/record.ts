import { createHttpClient, type Query } from '../../../lib/http.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import {
  parseNumericId,
  isObjectWithFields,
  toArrayOrEmpty,
  object,
  textId,
  toTextOrEmpty,
  type Fields,
} from '../../../lib/read.ts'

/**
 * An entry of the workbench: a step of the assistant's work, or something that the work has created
 * or used, such as a file.
 */
export interface WorkbenchEntry {
  key: string
  /** ID of the entry. Only set if the service has recorded the entry. Smaller IDs are older. */
  id?: number | undefined
  kind: 'file' | 'artifact' | 'memory' | 'web' | 'step' | 'operation' | (string & {})
  /**
   * How the entry is related to the work. "output" was created by it, "available" is in the
   * conversation, and all others were used for it.
   */
  relation: 'output' | 'available' | 'activity' | 'read' | (string & {})
  /** Whether the entry comes from the saved conversation, not from the recorded work. */
  historical?: boolean
  /** ID of the file, memory, website or operation that the entry represents. */
  source_id: string
  /** "web" if an artifact is the saved copy of a web page. */
  source_group?: string
  title: string
  filename?: string
  mime?: string
  status: string
  raw_status?: string
  created_at: string
  sequence?: number | undefined
  /** The operation that a step belongs to. It can have its own entry, with this `source_id`. */
  operation_id?: string
  /**
   * Hash of the file's content. It distinguishes the versions of a file, each of which has its own
   * entry.
   */
  hash?: string
  url?: string
  download?: string
  download_label?: string
  revision?:
    | { ordinal?: number; verification_passed?: boolean; verification_scope?: string }
    | undefined
  format_checked?: boolean
  /** Text that is displayed once the output was marked as applied. */
  applied?: string
  text?: string
  creator_persona?: string
  thread_id?: number
  /** ID of the group that the entry belongs to. */
  context_id?: string | null
  sources?: readonly WorkbenchEntry[]
}

/** A named group of workbench entries, for one part of the conversation's work. */
export interface WorkbenchGroup {
  id: string
  title: string
  revision: number
}

export interface WorkbenchRecord {
  /** The recorded work. `has_more` and `next_cursor` are for older entries. */
  entries: readonly WorkbenchEntry[]
  has_more: boolean
  next_cursor: string
  history: WorkbenchHistory | null
  /** All groups of the conversation. */
  groups: readonly WorkbenchGroup[]
  /** The group that the user has selected. Without a selection, the active group, if any. */
  selected: WorkbenchGroup | null
  /** ID of the active group, which is the one that the conversation is currently working on. */
  active_id: string | null
  next_steps: readonly { text: string; state: string }[]
  decisions: readonly { id: string; topic: string; quote: string }[]
  links: readonly { id: string; title: string; kind: string; source_id: string }[]
}

/** Entries for what the saved conversation contains, such as its files. */
interface WorkbenchHistory {
  entries: readonly WorkbenchEntry[]
  next_cursor: string
  warnings: readonly string[]
}

/** In all actions, `context_id` is the ID of a group. */
export type WorkbenchAction =
  | { action: 'create'; title: string }
  | { action: 'rename'; title: string; context_id: string; revision: number }
  | { action: 'select'; context_id: string; revision: number }
  | { action: 'applied'; entry_id: number }
  | { action: 'move'; entry_id: number; context_id: string | null }

const workbenchRequest = createHttpClient({
  errorMessageSources: ['message'],
  fallbackMessage: 'Workbench could not load. Try refreshing.',
})
const idempotentRequest = createIdempotentClient(workbenchRequest)

export const fetchWorkbenchRecord = async (query: Query): Promise<WorkbenchRecord> =>
  readWorkbenchRecord(await workbenchRequest('/api/workbench', { query }))

const readCreated = object({ context: object({ id: textId }) })

/**
 * Sends an action of the workbench, such as creating a group. Returns the ID of the new group, or
 * an empty string if none was created.
 */
export async function sendWorkbenchAction(
  threadId: number,
  action: WorkbenchAction,
): Promise<string> {
  const json = { thread_id: threadId, ...action }
  if (action.action === 'create')
    return (await idempotentRequest.create('/api/workbench', { json, read: readCreated })).context
      .id
  await idempotentRequest.update('/api/workbench', { json })
  return ''
}

export function readWorkbenchRecord(response: Fields): WorkbenchRecord {
  const { history, selected, active_id: active } = response
  const readObjectList = (field: string) =>
    toArrayOrEmpty<unknown>(response[field]).filter(isObjectWithFields)
  return {
    entries: readWorkbenchEntries(response['entries']),
    has_more: response['has_more'] === true,
    next_cursor: toTextOrEmpty(response['next_cursor']),
    history: isObjectWithFields(history)
      ? {
          entries: readWorkbenchEntries(history['entries']),
          next_cursor: toTextOrEmpty(history['next_cursor']),
          warnings: toArrayOrEmpty<unknown>(history['warnings']).map(toTextOrEmpty).filter(Boolean),
        }
      : null,
    groups: readObjectList('items').map(readWorkbenchGroup),
    selected: isObjectWithFields(selected) ? readWorkbenchGroup(selected) : null,
    active_id: toTextOrEmpty(active) || null,
    next_steps: readObjectList('next_steps').map((step) => readTexts(step, 'text', 'state')),
    decisions: readObjectList('decisions').map((decision) =>
      readTexts(decision, 'id', 'topic', 'quote'),
    ),
    links: readObjectList('links').map((link) =>
      readTexts(link, 'id', 'title', 'kind', 'source_id'),
    ),
  }
}

const readWorkbenchGroup = ({ id, title, revision }: Fields): WorkbenchGroup => ({
  id: toTextOrEmpty(id),
  title: toTextOrEmpty(title),
  revision: Number(revision) || 0,
})

const readWorkbenchEntries = (entries: unknown): WorkbenchEntry[] =>
  toArrayOrEmpty<unknown>(entries).filter(isObjectWithFields).map(readWorkbenchEntry)

const TEXT_FIELDS = [
  'key',
  'kind',
  'relation',
  'source_id',
  'source_group',
  'title',
  'filename',
  'mime',
  'status',
  'raw_status',
  'created_at',
  'operation_id',
  'hash',
  'url',
  'download',
  'download_label',
  'applied',
  'text',
] as const

function readWorkbenchEntry(entry: Fields): WorkbenchEntry {
  const { sequence, revision, details } = entry
  return {
    ...readTexts(entry, ...TEXT_FIELDS),
    id: parseNumericId(entry['id']) ?? undefined,
    historical: entry['historical'] === true,
    sequence: typeof sequence === 'number' ? sequence : undefined,
    revision: isObjectWithFields(revision) ? revision : undefined,
    format_checked: entry['format_checked'] === true,
    creator_persona: isObjectWithFields(details) ? toTextOrEmpty(details['creator_persona']) : '',
    thread_id: parseNumericId(entry['thread_id']) ?? 0,
    context_id: toTextOrEmpty(entry['context_id']) || null,
    sources: readWorkbenchEntries(entry['sources']),
  }
}

const readTexts = <Name extends string>(fields: Fields, ...names: Name[]) =>
  Object.fromEntries(names.map((name) => [name, toTextOrEmpty(fields[name])])) as Record<
    Name,
    string
  >
