import { createHttpClient } from '../../../lib/http.ts'
import type { WorkspaceProvider } from '../../../lib/panels.ts'
import {
  readAnyValue,
  dictionary,
  toObjectOrEmpty,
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
import { path } from '../../../lib/urls.ts'

/**
 * Identifies what a saved view shows: its type, and for example the folder, board or repository.
 * The service creates this object and expects it back unchanged.
 */
export interface Descriptor {
  view: string
  [locationField: string]: unknown
}

const readDescriptor: Reader<Descriptor> = object({ view: text })

/** Converts all fields of a view's descriptor, such as `folder_id` or `board_id`, to text. */
export const getLocationFields = dictionary(text)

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
const readDetails = partialObject(recordFields)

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

/**
 * A change at an external service that our service has prepared. It runs after the user has
 * approved it.
 */
const readAction = object({
  id: textId,
  status: text,
  message: text,
  warnings: list(text),
  arguments: toObjectOrEmpty,
  /** Whether it's still unknown if the external service has run the action. */
  uncertain: flag,
})

export type WorkspaceAction = Read<typeof readAction>

const readThread = object({
  messages: list(object({ id: textId, author: text, at: text, text })),
  coverage: text,
})

export type Thread = Read<typeof readThread>

const readEntry = object({
  observed_at: text,
  scope: text,
  summary: object({ kind: text, records: list(readRecord), coverage: text }),
})

export type ActivityEntry = Read<typeof readEntry>

/**
 * Returns whether a request about an action succeeded. If the response contains the action, the
 * request did succeed. `success: false` then only means that the action itself has failed.
 */
const isActionRequestSuccessful = ({ id, success }: Fields) => Boolean(id) || success !== false

const request = createHttpClient({
  base: '/api/integration-workspace/',
  errorMessageSources: ['message'],
  fallbackMessage: 'The workspace request could not finish.',
})

/** Returns functions that send the requests for the saved records of one external service. */
export function buildWorkspaceApiClient(provider: WorkspaceProvider) {
  const postWorkspaceAction = (actionPath: string, json: object) =>
    request(provider + actionPath, {
      method: 'POST',
      json,
      read: readAction,
      isSuccess: isActionRequestSuccessful,
    })
  return {
    /**
     * Loads a saved view. `query` contains its `scope`, and for views with several pages also
     * `offset` and `limit`.
     */
    loadSnapshot: (
      query: Record<string, string | number>,
      signal?: AbortSignal,
    ): Promise<Snapshot> => request(provider, { query, read: readSnapshot, signal }),
    loadSample: (view: string, signal?: AbortSignal): Promise<Snapshot> =>
      request(`${provider}/preview`, { query: { view }, read: readSnapshot, signal }),
    refresh: (scope: string) => request(`${provider}/refresh`, { method: 'POST', json: { scope } }),
    openView: (view: object) =>
      request(`${provider}/views`, {
        method: 'POST',
        json: view,
        read: object({ scope: textId }),
      }),
    async loadDetails(id: WorkspaceRecord['id'], scope: string) {
      const address = provider + path`/records/${id}`
      const read = object({ record: readDetails })
      return (await request(address, { query: { scope }, read })).record
    },
    loadThread: (id: WorkspaceRecord['id'], scope: string) =>
      request(provider + path`/threads/${id}`, { query: { scope }, read: readThread }),
    prepareAction: (action: object) => postWorkspaceAction('/actions', action),
    decideAction: (id: string, approve: boolean) =>
      postWorkspaceAction(path`/actions/${id}`, { approve }),
    loadAction: (id: string) =>
      request(provider + path`/actions/${id}`, {
        read: readAction,
        isSuccess: isActionRequestSuccessful,
      }),
    async loadHistory(signal?: AbortSignal) {
      const read = object({ history: list(readEntry) })
      return (await request(`${provider}/history`, { read, signal })).history
    },
    saveSettings: (settings: UpdateSettings) =>
      request(`${provider}/settings`, { method: 'PUT', json: settings }),
    loadOptions: <Answer>(read: Reader<Answer>, signal?: AbortSignal) =>
      request(`${provider}/options`, { read, signal }),
    chooseConnection: (id: string) =>
      request(`${provider}/connection`, { method: 'PUT', json: { connection_uuid: id } }),
    loadLiveRecords: <Answer>(lookup: object, read: Reader<Answer>, signal?: AbortSignal) =>
      request(`${provider}/live`, { method: 'POST', json: lookup, read, signal }),
    testConnection: (signal: AbortSignal) =>
      request(`${provider}/test`, {
        method: 'POST',
        json: {},
        signal,
        timeoutMs: 30_000,
        fallbackMessage: 'Connection test unavailable.',
        read: object({ ok: flag, message: text, checked_at: text, coverage: text }),
      }),
  }
}

export type WorkspaceRequests = ReturnType<typeof buildWorkspaceApiClient>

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
