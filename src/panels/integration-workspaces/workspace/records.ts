import {
  readAnyValue,
  dictionary,
  flag,
  idAsIs,
  list,
  optional,
  number,
  oneOf,
  object,
  partialObject,
  text,
  textId,
  type Fields,
  type Read,
  type Reader,
} from '../../../lib/read.ts'

/**
 * Identifies what a saved view shows: its type, and for example the folder, board or repository.
 * The service creates this object and expects it back unchanged.
 */
export interface Descriptor {
  view: string
  [locationField: string]: unknown
}

const readDescriptor: Reader<Descriptor> = object({ view: text })

/** Reads all fields of a view's descriptor as texts, such as `folder_id` and `board_id`. */
export const readDescriptorAsTexts = dictionary(text)

const recordFields = {
  id: idAsIs,
  name: text,
  number: text,
  status: text,
  group: text,
  assignee: text,
  owner: text,
  created_by: text,
  email: text,
  phone: text,
  created_at: text,
  updated_at: text,
  due_at: text,
  description: text,
  description_truncated: flag,
  fields: list(object({ name: text, value: readAnyValue })),
  comments: list(object({ author: text, created_at: text, text })),
  comments_count: optional(number),
  comments_coverage: text,
  url: text,
  /** Folders have one of these flags or both, depending on the external service. */
  is_folder: flag,
  folder: flag,
  /** Whether the file was found in "Shared with me". */
  shared_view: flag,
  completed: flag,
  /** The view that opens when the user browses this record, for example the content of a folder. */
  navigate: optional(readDescriptor),
}

/** Reads a saved record of an external service, such as a contact, a card, a file or a message. */
export const readRecord: Reader<WorkspaceRecord | undefined> = object(recordFields)

/**
 * Reads the details of a record that is already in the list. They are merged into that record, so
 * fields that the response doesn't contain must stay missing.
 */
export const readRecordDetails = partialObject(recordFields)

/** A record of an external service. Each service has additional fields. */
export type WorkspaceRecord = {
  [Name in keyof typeof recordFields]: Read<(typeof recordFields)[Name]>
} & Fields

const readSettings = object({
  enabled: flag,
  schedule: oneOf('manual', 'twice_daily', 'morning'),
  retention_days: (value: unknown) => number(value) || 7,
  scopes: list(text),
})

export type UpdateSettings = Read<typeof readSettings>

const readNamedEntry = object({ id: textId, name: text })

/**
 * Reads a saved view: a copy of external data that our service stores, so that it opens without a
 * request to the external service.
 */
export const readSnapshot = object({
  scope: text,
  synced_at: text,
  refresh_state: text,
  error_code: text,
  saved_count: optional(number),
  coverage: text,
  warnings: list(text),
  connected: flag,
  connection_label: text,
  account_id: text,
  provider_url: text,
  descriptor: optional(readDescriptor),
  location_name: text,
  available_views: list(
    object({ scope: textId, descriptor: optional(readDescriptor), label: text }),
  ),
  settings: readSettings,
  records: list(readRecord),
  /** Members of a chat channel. */
  members: list(readNamedEntry),
  members_coverage: text,
  /** The groups into which a task board is divided, such as its lists or sections. */
  groups: list(readNamedEntry),
  columns: list(object({ id: textId, name: text, type: text, labels: dictionary(text) })),
  boards: list(readNamedEntry),
  workflows: list(object({ name: text, statuses: list(object({ name: text })) })),
  /** Whether there is another page of records. */
  has_next: flag,
})

export type Snapshot = Read<typeof readSnapshot> & Fields

export const isSnapshotRefreshing = ({ refresh_state: state }: Pick<Snapshot, 'refresh_state'>) =>
  state === 'queued' || state === 'running'

/**
 * Returns whether a saved view is being loaded for the first time, so that it has no records yet.
 */
export const isFirstRefreshRunning = (snapshot: Pick<Snapshot, 'refresh_state' | 'synced_at'>) =>
  isSnapshotRefreshing(snapshot) && !snapshot.synced_at

/** Returns the name of a record. If it has none, returns its number or id. */
export const getRecordName = ({ name, number, id }: WorkspaceRecord): string =>
  name || number || String(id)

/** Formats any value of a record or an action for display. */
export function formatValue(value: unknown): string {
  if (value === null || value === undefined) return ''
  if (typeof value === 'boolean') return value ? 'Yes' : 'No'
  return typeof value === 'object' ? JSON.stringify(value) : String(value as string | number)
}
