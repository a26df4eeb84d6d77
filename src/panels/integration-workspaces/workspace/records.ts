import { createClient } from '../../../lib/http.ts'
import type { WorkspaceProvider } from '../../../lib/panels.ts'
import { path } from '../../../lib/urls.ts'

/** What a saved view shows: its kind, and the folder, board or repository that it is about. */
export interface Descriptor {
  view: string
  [place: string]: string | undefined
}

/** Something that the service keeps of an outside service: a contact, a card, a file, a message. */
export interface WorkspaceRecord {
  id: string
  name?: string
  number?: string | null
  status?: string | null
  group?: string | null
  assignee?: string | null
  owner?: string | null
  created_by?: string | null
  email?: string | null
  phone?: string | null
  created_at?: string | null
  updated_at?: string | null
  due_at?: string | null
  description?: string | null
  description_truncated?: boolean
  fields?: { name: string; value: unknown }[]
  comments?: { author?: string; created_at?: string; text: string }[]
  comments_count?: number
  comments_coverage?: string
  url?: string | null
  is_folder?: boolean
  [field: string]: unknown
}

export interface UpdateSettings {
  enabled: boolean
  schedule: 'twice_daily' | 'morning' | 'manual'
  retention_days: number
  scopes: string[]
}

/** One saved view as the service keeps it, so that it opens without asking the outside service. */
export interface Snapshot {
  scope: string
  synced_at: string | null
  refresh_state: string | null
  error_code: string | null
  saved_count: number | null
  coverage: string | null
  warnings: string[]
  connected: boolean
  connection_label: string | null
  account_id: string | null
  provider_url: string | null
  descriptor: Descriptor | null
  location_name: string | null
  available_views: AvailableView[]
  settings: UpdateSettings
  records: WorkspaceRecord[]
  /** People of a chat channel. */
  members: { id: string; name: string }[]
  members_coverage: string | null
  /** Lists, groups or sections of a board. */
  groups: { id: string; name: string }[]
  columns: { id: string; name: string; type: string; labels: Record<string, string> }[]
  boards: { id: string; name: string }[]
  workflows: { name: string; statuses: { name: string }[] }[]
  /** Another page of records follows. */
  has_next: boolean
  [field: string]: unknown
}

export interface AvailableView {
  scope: string
  descriptor?: Descriptor
  label?: string | null
}

/** A write that the service has prepared; it runs once it is approved. */
export interface WorkspaceAction {
  id: string
  status: string
  message?: string | null
  warnings?: string[]
  arguments?: Record<string, unknown>
  /** Nobody knows yet whether the outside service has done it. */
  uncertain?: boolean
}

interface ThreadMessage {
  id: string
  author?: string | undefined
  at?: string | undefined
  text: string
}

export interface Thread {
  messages: ThreadMessage[]
  coverage?: string | undefined
}

export interface ActivityEntry {
  observed_at: string
  scope: string
  summary: { kind?: string; records: WorkspaceRecord[]; coverage?: string }
}

const request = createClient({
  base: '/api/integration-workspace/',
  errors: ['message'],
  fallback: 'The workspace request could not finish.',
})

/** The requests of one workspace. */
export function createRequests(provider: WorkspaceProvider) {
  const post = <Answer>(where: string, json: object) =>
    request<Answer>(provider + where, { method: 'POST', json })
  return {
    /** `asked` is `{ scope }`, or `{ offset, limit }` beside it where it comes in pages. */
    async snapshot(asked: Record<string, string | number>, signal?: AbortSignal) {
      return readSnapshot(await request(provider, { query: asked, signal }))
    },
    async sample(view: string, signal?: AbortSignal) {
      return readSnapshot(await request(`${provider}/preview`, { query: { view }, signal }))
    },
    refresh: (scope: string) => post('/refresh', { scope }),
    openView: (asked: object) => post<{ scope: string }>('/views', asked),
    async details(id: string, scope: string) {
      const where = provider + path`/records/${id}`
      return (await request<{ record: WorkspaceRecord }>(where, { query: { scope } })).record
    },
    thread: (id: string, scope: string) =>
      request<Thread>(provider + path`/threads/${id}`, { query: { scope } }),
    prepare: (asked: object) => post<WorkspaceAction>('/actions', asked),
    decide: (id: string, approve: boolean) =>
      post<WorkspaceAction>(path`/actions/${id}`, { approve }),
    action: (id: string) => request<WorkspaceAction>(provider + path`/actions/${id}`),
    async history(signal?: AbortSignal) {
      const { history } = await request<{ history?: ActivityEntry[] }>(`${provider}/history`, {
        signal,
      })
      return listOf(history).map(readEntry)
    },
    saveSettings: (settings: UpdateSettings) =>
      request(`${provider}/settings`, { method: 'PUT', json: settings }),
    options: (signal?: AbortSignal) => request<object>(`${provider}/options`, { signal }),
    chooseConnection: (id: string) =>
      request(`${provider}/connection`, { method: 'PUT', json: { connection_uuid: id } }),
    live: <Answer>(asked: object, signal?: AbortSignal) =>
      request<Answer>(`${provider}/live`, { method: 'POST', json: asked, signal }),
    test: (signal: AbortSignal) =>
      request<{ ok?: unknown; message?: string; checked_at?: string; coverage?: string }>(
        `${provider}/test`,
        {
          method: 'POST',
          json: {},
          signal,
          timeoutMs: 30_000,
          fallback: 'Connection test unavailable.',
        },
      ),
  }
}

export type WorkspaceRequests = ReturnType<typeof createRequests>

const NO_SETTINGS: UpdateSettings = {
  enabled: false,
  schedule: 'manual',
  retention_days: 7,
  scopes: [],
}

/** An older service may leave lists out. */
export function readSnapshot(answer: object): Snapshot {
  const sent = answer as Partial<Snapshot>
  return {
    ...sent,
    scope: sent.scope ?? '',
    synced_at: sent.synced_at ?? null,
    refresh_state: sent.refresh_state ?? null,
    error_code: sent.error_code ?? null,
    saved_count: sent.saved_count ?? null,
    coverage: typeof sent.coverage === 'string' ? sent.coverage : null,
    warnings: listOf(sent.warnings),
    connected: sent.connected === true,
    connection_label: sent.connection_label ?? null,
    account_id: sent.account_id ?? null,
    provider_url: sent.provider_url ?? null,
    descriptor: sent.descriptor ?? null,
    location_name: sent.location_name ?? null,
    available_views: listOf(sent.available_views),
    settings: { ...NO_SETTINGS, ...sent.settings, scopes: listOf(sent.settings?.scopes) },
    records: listOf(sent.records),
    members: listOf(sent.members),
    members_coverage: sent.members_coverage ?? null,
    groups: listOf(sent.groups),
    columns: listOf(sent.columns),
    boards: listOf(sent.boards),
    workflows: listOf(sent.workflows),
    has_next: sent.has_next === true,
  }
}

export const isUnderWay = ({ refresh_state: state }: Pick<Snapshot, 'refresh_state'>) =>
  state === 'queued' || state === 'running'

/** Records without a name are called by their number. */
export const nameOf = ({ name, number, id }: WorkspaceRecord): string =>
  String(name || number || id)

const readEntry = (entry: ActivityEntry): ActivityEntry => ({
  ...entry,
  summary: { ...entry.summary, records: listOf(entry.summary?.records) },
})

const listOf = <Item>(value: Item[] | null | undefined): Item[] =>
  Array.isArray(value) ? value : []

/** Any value of a record or a stored action, as a person reads it. */
export function textOf(value: unknown): string {
  if (value === null || value === undefined) return ''
  if (typeof value === 'boolean') return value ? 'Yes' : 'No'
  return typeof value === 'object' ? JSON.stringify(value) : String(value as string | number)
}
