import { randomUUID } from 'node:crypto'
import { isDeepStrictEqual } from 'node:util'
import { dateAndTime, daysFromNow } from '../../company/dates.ts'
import { refuse, type World } from '../../world/world.ts'
import integrations from '../integrations/integrations.ts'
import { SAMPLE_PROJECT, SOURCES, type OutsideRecord, type OutsideSource } from './sample.ts'

/** The latest snapshot of one view of an external service. */
interface SavedView {
  scope: string
  descriptor: Descriptor
  name: string | null
  syncedAt: string | null
  state: 'queued' | 'running' | 'idle'
  records: OutsideRecord[]
}

type Descriptor = { view: string } & Record<string, string | undefined>

interface AskedView {
  descriptor: Descriptor
  /** The record that contains the navigation target, and its view. */
  source_scope: string
  source_record_id: string
}

/** Describes how much of the service's data is saved. */
export const getCoverage = ({ facts }: OutsideSource) =>
  facts?.coverage ?? 'Everything this connection can read.'

/** A change in the external service that still has to be approved. */
export interface AskedAction {
  action: string
  scope: string
  arguments: Record<string, unknown>
}

interface PreparedAction {
  id: string
  status: string
  arguments: Record<string, unknown>
  message: string | null
  warnings: string[]
  uncertain: boolean
  run: () => void
}

/** The saved records of all external services that have a workspace, and changes to them. */
export default function workspaces(world: World) {
  const { isConnected } = world.use(integrations)

  function openWorkspace(provider: string) {
    const known = SOURCES[provider]
    if (!known) throw refuse(404, 'This workspace no longer exists.')
    const source = structuredClone(known)
    const views = new Map<string, SavedView>()
    const actions = new Map<string, PreparedAction>()
    const history: object[] = []
    let connection = ''
    let settings = {
      enabled: true,
      schedule: 'twice_daily',
      retention_days: 7,
      scopes: [source.views[0]],
    }
    const findRecords = (scope: string) => source.records.filter((record) => record.in === scope)
    const add = (descriptor: Descriptor, syncedAt: string | null) => {
      const scope = getScope(descriptor)
      const within = scope.split(':')[1]
      const view: SavedView = {
        scope,
        descriptor,
        name: source.records.find(({ id }) => id === within)?.name ?? null,
        syncedAt,
        state: 'idle',
        records: syncedAt ? structuredClone(findRecords(scope)) : [],
      }
      views.set(scope, view)
      return view
    }
    for (const view of source.views) add({ view }, daysFromNow(-1, '15:30'))

    return {
      source,
      views,
      actions,
      history,
      findRecords,
      add,
      connected: () => isConnected(source.integration ?? provider),
      view(scope: string | null) {
        const view = views.get(scope ?? '')
        if (!view) throw refuse(404, 'This saved view no longer exists.')
        return view
      },
      get settings() {
        return settings
      },
      set settings(next) {
        settings = next
      },
      get connection() {
        return connection
      },
      set connection(next) {
        connection = next
      },
    }
  }

  const opened = new Map<string, ReturnType<typeof openWorkspace>>()
  const workspace = (provider: string) => {
    const existing = opened.get(provider) ?? openWorkspace(provider)
    opened.set(provider, existing)
    return existing
  }
  type Workspace = ReturnType<typeof workspace>

  const refresh = (at: Workspace, view: SavedView) => {
    if (!at.connected()) throw refuse(409, 'Connect this service first, under Integrations.')
    if (view.state !== 'idle') return
    view.state = 'queued'
    world.job(300, () => {
      view.state = 'running'
      world.job(900, () => {
        const before = new Map(view.records.map((record) => [record.id, JSON.stringify(record)]))
        view.records = structuredClone(at.findRecords(view.scope))
        view.state = 'idle'
        view.syncedAt = new Date().toISOString()
        const changed = view.records.filter(
          (record) => before.get(record.id) !== JSON.stringify(record),
        )
        if (changed.length > 0)
          at.history.unshift({
            observed_at: view.syncedAt,
            scope: view.scope,
            summary: { kind: before.size ? 'changes' : 'first_snapshot', records: changed },
          })
      })
    })
  }

  const PATH = '/api/integration-workspace/:provider'

  world.on(`GET ${PATH}`, ({ params: { provider }, query }) => {
    const at = workspace(provider)
    const isConnectedNow = at.connected()
    const scope = query.get('scope')
    const view = scope === 'overview' ? getOverview(at) : at.view(scope)
    const [offset, limit] = [Number(query.get('offset') ?? 0), Number(query.get('limit') ?? 1000)]
    const records = isConnectedNow ? view.records : []
    return {
      ...at.source.facts,
      provider,
      scope: view.scope,
      descriptor: view.descriptor,
      location_name: view.name,
      synced_at: isConnectedNow ? view.syncedAt : null,
      refresh_state: view.state,
      saved_count: records.length,
      coverage: getCoverage(at.source),
      warnings: [],
      connected: isConnectedNow,
      connection_label: at.source.label ?? null,
      provider_url: at.source.url ?? null,
      settings: at.settings,
      available_views: [...at.views.values()]
        .filter((other) => !at.source.views.includes(other.scope))
        .map((other) => ({
          scope: other.scope,
          descriptor: other.descriptor,
          label: other.name,
        })),
      records: records.slice(offset, offset + limit).map(toListRecord),
      has_next: offset + limit < records.length,
    }
  })

  world.on(`POST ${PATH}/refresh`, ({ params: { provider }, json }) => {
    const at = workspace(provider)
    const { scope = '' } = json<{ scope: string }>()
    const wanted = scope === 'overview' ? at.views.values() : [at.view(scope)]
    for (const view of wanted) refresh(at, view)
  })

  world.on(`POST ${PATH}/views`, ({ params: { provider }, json }) => {
    const at = workspace(provider)
    const { descriptor, source_scope = '', source_record_id } = json<AskedView>()
    if (!descriptor?.view) throw refuse(422, 'Choose a view.')
    const source = at.findRecords(source_scope).find(({ id }) => id === source_record_id)
    if (source_record_id !== undefined && !isDeepStrictEqual(source?.['navigate'], descriptor))
      throw refuse(422, 'This record doesn’t lead there.')
    const scope = getScope(descriptor)
    return { scope: (at.views.get(scope) ?? at.add(descriptor, null)).scope }
  })

  world.on(`GET ${PATH}/records/:id`, ({ params, query }) => {
    const at = workspace(params.provider)
    const record = at.findRecords(query.get('scope') ?? '').find(({ id }) => id === params.id)
    if (!record) throw refuse(404, 'This record no longer exists.')
    return { record: { ...toListRecord(record), ...record.details } }
  })
  world.on(`GET ${PATH}/threads/:id`, ({ params }) => {
    const record = workspace(params.provider).source.records.find(({ id }) => id === params.id)
    return { messages: record?.['thread'] ?? [], coverage: 'All replies until now.' }
  })

  const prepare = (provider: string, asked: Partial<AskedAction>) => {
    const at = workspace(provider)
    const { action = '', scope = '', arguments: given = {} } = asked
    const prepared: PreparedAction = {
      id: randomUUID(),
      status: 'preview',
      arguments: given,
      message: null,
      warnings: [],
      uncertain: false,
      run() {
        const changed = at.views.get(applyAction(at.source, action, scope, given))
        if (changed && at.connected()) refresh(at, changed)
      },
    }
    at.actions.set(prepared.id, prepared)
    return prepared
  }
  const approveOrReject = (action: PreparedAction, approve = false) => {
    if (action.status !== 'preview')
      throw refuse(409, 'This action was already approved or declined.')
    if (approve) action.run()
    action.status = approve ? 'succeeded' : 'cancelled'
    action.message = approve ? 'Done.' : 'Nothing was changed.'
    return action
  }
  world.on(`POST ${PATH}/actions`, ({ params: { provider }, json }) =>
    prepare(provider, json<AskedAction>()),
  )
  const getAction = ({ provider, id }: { provider: string; id: string }) => {
    const action = workspace(provider).actions.get(id)
    if (!action) throw refuse(404, 'This action no longer exists.')
    return action
  }
  world.on(`GET ${PATH}/actions/:id`, ({ params }) => getAction(params))
  world.on(`POST ${PATH}/actions/:id`, ({ params, json }) =>
    approveOrReject(getAction(params), json<{ approve: boolean }>().approve),
  )

  world.on(`GET ${PATH}/history`, ({ params }) => ({ history: workspace(params.provider).history }))
  world.on(`PUT ${PATH}/settings`, ({ params, json }) => {
    const at = workspace(params.provider)
    at.settings = { ...at.settings, ...json<typeof at.settings>() }
    return { settings: at.settings }
  })
  world.on(`POST ${PATH}/test`, ({ params }) => {
    const ok = workspace(params.provider).connected()
    const message = ok ? 'It answers.' : 'You need to connect it first.'
    return { ok, message, checked_at: new Date().toISOString(), coverage: 'A single read.' }
  })

  world.on(`GET ${PATH}/options`, ({ params: { provider } }) => ({
    preview: provider === 'procore' && !workspace(provider).connected(),
    connections: provider === 'onedrive' && workspace(provider).connected() ? DRIVES : [],
    selected_connection: workspace(provider).connection,
  }))
  world.on(`PUT ${PATH}/connection`, ({ params, json }) => {
    const { connection_uuid: id = '' } = json<{ connection_uuid: string }>()
    if (!DRIVES.some((drive) => drive.id === id))
      throw refuse(404, 'This account no longer exists.')
    workspace(params.provider).connection = id
  })
  world.on(`GET ${PATH}/preview`, ({ query }) => {
    const view = query.get('view') ?? 'rfis'
    return {
      scope: view,
      descriptor: { view, company_id: 'sample', project_id: 'sample' },
      records: SAMPLE_PROJECT[view] ?? [],
      coverage: 'Invented records.',
    }
  })

  world.on(`POST ${PATH}/live`, ({ params: { provider }, json }) => {
    const at = workspace(provider)
    if (!at.connected()) throw refuse(409, 'Connect this service first, under Integrations.')
    const { view = '', q = '' } = json<{ view: string; q: string }>()
    return {
      records: at
        .findRecords(view)
        .filter(({ name = '' }) => name.toLowerCase().includes(q.toLowerCase()))
        .map(({ in: _place, id, ...record }) => ({ ...record, provider_id: id, selection: id })),
      summary: view === 'balance' ? { open_balances: 3, over_90_days: 1 } : null,
      coverage: 'Live records of the checked window.',
      checked_at: new Date().toISOString(),
      provider_url: at.source.url,
      timezone: at.source.facts?.['timezone'],
    }
  })
  return { workspace, refresh, prepare, approveOrReject }
}

const DRIVES = [
  { id: '5f0c8f0e-6f6e-4f0b-9a53-0d1f5f6f7b01', name: 'Office · Microsoft 365' },
  { id: '5f0c8f0e-6f6e-4f0b-9a53-0d1f5f6f7b02', name: 'Maya’s own' },
]

/** "files:photos": the view, and the innermost place that it shows. */
function getScope({ view, ...where }: Descriptor): string {
  const within = INNERMOST.map((name) => where[name]).find(Boolean)
  return within ? `${view}:${within}` : view
}
const INNERMOST = [
  'folder_id',
  'channel_id',
  'board_id',
  'project_id',
  'repo',
  'workspace_id',
  'company_id',
]

const toListRecord = ({
  details: _details,
  in: _place,
  thread: _thread,
  ...record
}: OutsideRecord) => record

interface Counted {
  source: { views: readonly string[] }
  views: Map<string, SavedView>
  findRecords: (scope: string) => unknown[]
}

const getOverview = ({ source, views, findRecords }: Counted): SavedView => {
  const all = [...views.values()]
  return {
    scope: 'overview',
    descriptor: { view: 'overview' },
    name: null,
    syncedAt: all[0]?.syncedAt ?? null,
    state: all.find(({ state }) => state !== 'idle')?.state ?? 'idle',
    records: source.views.map((view) => ({
      in: 'overview',
      id: view,
      name: view,
      status: String(findRecords(view).length),
    })),
  }
}

/** Makes an approved change in the external service, and returns the view that has changed. */
function applyAction(
  { records, facts }: OutsideSource,
  action: string,
  scope: string,
  given: Record<string, unknown>,
): string {
  const text = (...names: string[]) =>
    names.map((name) => given[name]).find((value): value is string => typeof value === 'string')
  const now = new Date().toISOString()
  const subject = records.find(({ id }) => id === text(...SUBJECTS))
  const change = (values: object) =>
    subject ? Object.assign(subject, values, { updated_at: now }).in : scope
  const comment = text('comment', 'text', 'content', 'note')
  if (comment && subject) {
    const comments = (subject.details?.['comments'] ?? []) as object[]
    const all = [...comments, { author: 'You', created_at: now, text: comment }]
    subject.details = { ...subject.details, comments: all, comments_count: all.length }
    return change({})
  }
  const status = text('new_status') ?? columnStatus(given['column_values'])
  if (status) return change({ status })
  if (action === 'complete')
    return change(
      given['completed'] === false
        ? { status: 'Open', completed: false }
        : { status: 'Completed', completed: true },
    )
  if (action === 'rename') return change({ name: text('new_name') })
  if (action === 'confirm') return change({ status: 'Confirmed' })
  const list = text('list_id', 'group_id')
  const lists = (facts?.['groups'] ?? []) as { id: string; name: string }[]
  const group = lists.find(({ id }) => id === list)?.name
  const inList = list ? { list_id: list, group, status: group } : {}
  if (action === 'move') return change(list ? inList : { in: `files:${text('destination_id')}` })
  const due = text('due', 'due_on', 'date_due', 'appointment_at')
  const chair = given['operatory_id']
  if (due) return change({ due_at: due, ...(chair ? { owner: `Chair ${Number(chair)}` } : {}) })
  const [hours, end] = [given['duration_hours'], text('end_at')]
  const newRecord: OutsideRecord = {
    in: getPlace(action, scope, subject),
    id: randomUUID().slice(0, 8),
    name: text('name', 'summary', 'title', 'subject', 'message', 'notes', 'description') ?? action,
    status: text('status_name') ?? 'New',
    workflow: text('record_type_name', 'issue_type'),
    project: text('project_key'),
    due_at: text('due_at', 'due_date', 'start_at', 'date'),
    from_date: text('from_date'),
    to_date: text('to_date'),
    description: text('description', 'notes', 'question', 'body'),
    updated_at: now,
    created_at: now,
    ...inList,
    ...(hours !== undefined && { fields: [{ name: 'Hours', value: hours }] }),
    ...(end && { fields: [{ name: 'Ends', value: dateAndTime(end) }] }),
    ...(action === 'folder' && { folder: true, is_folder: true }),
  }
  records.push(newRecord)
  return newRecord.in
}

const SUBJECTS = [
  'record_id',
  'job_id',
  'task_id',
  'ticket_key',
  'related_id',
  'task_gid',
  'card_id',
  'item_id',
  'file_id',
  'selection',
]

/**
 * A message to a channel is listed among the channel's messages, and the task of a job among the
 * tasks.
 */
function getPlace(action: string, scope: string, subject: OutsideRecord | undefined): string {
  if (action === 'send' && subject?.in === 'channels') return `messages:${subject.id}`
  return { task: 'tasks', page: 'pages', time: 'time', calendar: 'calendar' }[action] ?? scope
}

const columnStatus = (values: unknown) =>
  Object.values((values ?? {}) as Record<string, { label?: string }>)[0]?.label
