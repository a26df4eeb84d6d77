/*
 * Keeps, for each provider, an in-memory workspace with two layers: the source, which stands for
 * the external service, and saved views, which hold copies of the source's records. Approved
 * actions change the source, and a refresh then copies the records into the view in two timed
 * steps and logs differences in the history. The main page reads the saved copies, while the
 * record, thread and live endpoints read the source directly. A workspace is created on first use
 * and shared by the endpoints and the returned functions, so both see the same state.
 */
import { randomUUID } from 'node:crypto'
import { isDeepStrictEqual } from 'node:util'
import { formatDateAndTime, dateTimeFromNow } from '../../company/dates.ts'
import { refuse, type World } from '../../world/world.ts'
import integrations from '../integrations/integrations.ts'
import { SAMPLE_PROJECT, SOURCES, type OutsideRecord, type OutsideSource } from './sample.ts'

/** The latest copy of one view of an external service, such as the messages of a channel. */
interface SavedView {
  scope: string
  descriptor: Descriptor
  name: string | null
  /**
   * Null until the first refresh has finished. Such a view has no records yet.
   */
  syncedAt: string | null
  /**
   * Moves from idle to queued to running and back to idle. A refresh starts only from idle, so two
   * can't overlap on one view.
   */
  state: 'queued' | 'running' | 'idle'
  records: OutsideRecord[]
}

/**
 * Names a view and, for views inside something else, the IDs of what surrounds it, such as a
 * folder or a project.
 */
type Descriptor = { view: string } & Record<string, string | undefined>

interface ViewRequest {
  descriptor: Descriptor
  /**
   * The record that the user has clicked to open the requested view: the scope of the view that
   * lists the record, and the record's ID.
   */
  source_scope: string
  source_record_id: string
}

/** Returns a sentence that describes which of the external service's records are available here. */
export const describeSyncedData = ({ facts }: OutsideSource) =>
  facts?.coverage ?? 'Includes everything this connection can read.'

/** A change in the external service that still has to be approved. */
export interface ActionRequest {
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
  /**
   * Holds the change itself. Preparing an action only creates this function; approveOrRejectAction
   * calls it.
   */
  run: () => void
}

/**
 * Simulates the workspaces of connected services: their records, saved views and prepared actions.
 */
export default function workspaces(world: World) {
  const { isConnected } = world.use(integrations)

  function createProviderWorkspace(provider: string) {
    const sampleSource = SOURCES[provider]
    if (!sampleSource) throw refuse(404, 'This workspace no longer exists.')
    // Actions change these records in place. Working on a copy keeps the shared samples unchanged
    // for other worlds.
    const source = structuredClone(sampleSource)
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
    const findRecordsInView = (scope: string) =>
      source.records.filter((record) => record.in === scope)
    const addSavedView = (descriptor: Descriptor, syncedAt: string | null) => {
      const scope = getWorkspaceViewKey(descriptor)
      // The part after the colon is the ID of the containing record: "messages:c1" gives "c1",
      // whose name becomes the view's name. A key without a colon gives undefined.
      const within = scope.split(':')[1]
      const view: SavedView = {
        scope,
        descriptor,
        name: source.records.find(({ id }) => id === within)?.name ?? null,
        syncedAt,
        state: 'idle',
        records: syncedAt ? structuredClone(findRecordsInView(scope)) : [],
      }
      views.set(scope, view)
      return view
    }
    // The source's own views start out already synced, so they show records before any refresh.
    for (const view of source.views) addSavedView({ view }, dateTimeFromNow(-1, '15:30'))

    return {
      source,
      views,
      actions,
      history,
      findRecords: findRecordsInView,
      addView: addSavedView,
      // Some workspaces belong to an integration with a different key. The state is asked for on
      // each call, so connecting or disconnecting takes effect at once.
      isConnected: () => isConnected(source.integration ?? provider),
      getView(scope: string | null) {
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

  const opened = new Map<string, ReturnType<typeof createProviderWorkspace>>()
  const getOrCreateWorkspace = (provider: string) => {
    // For an unknown provider this throws before anything is stored in the map.
    const existing = opened.get(provider) ?? createProviderWorkspace(provider)
    opened.set(provider, existing)
    return existing
  }
  type Workspace = ReturnType<typeof getOrCreateWorkspace>

  // Returns as soon as the reload is queued; the records arrive later through two nested jobs.
  // Throws 409 if the service isn't connected, and does nothing if the view is already queued or
  // running.
  const refreshSavedView = (workspace: Workspace, view: SavedView) => {
    if (!workspace.isConnected())
      throw refuse(409, 'Connect this service first, under Integrations.')
    if (view.state !== 'idle') return
    view.state = 'queued'
    world.job(300, () => {
      view.state = 'running'
      world.job(900, () => {
        // Taken just before the records are replaced. Records are compared as JSON text, so a
        // change to a nested field such as a comment counts too.
        const before = new Map(view.records.map((record) => [record.id, JSON.stringify(record)]))
        // Read when the job ends, not when it was queued, so actions approved in the meantime are
        // included.
        view.records = structuredClone(workspace.findRecords(view.scope))
        view.state = 'idle'
        view.syncedAt = new Date().toISOString()
        // Holds new and altered records. For a new ID, `before` returns undefined, which never
        // equals the text. Records that have left the view aren't listed.
        const changed = view.records.filter(
          (record) => before.get(record.id) !== JSON.stringify(record),
        )
        // A refresh that finds nothing new still updates the sync time but adds no history entry.
        // Entries go to the front, so the newest comes first. If the view was empty before, the
        // entry is a first snapshot.
        if (changed.length > 0)
          workspace.history.unshift({
            observed_at: view.syncedAt,
            scope: view.scope,
            summary: { kind: before.size ? 'changes' : 'first_snapshot', records: changed },
          })
      })
    })
  }

  const PATH = '/api/integration-workspace/:provider'

  world.on(`GET ${PATH}`, ({ params: { provider }, query }) => {
    const workspace = getOrCreateWorkspace(provider)
    const isConnectedNow = workspace.isConnected()
    const scope = query.get('scope')
    // The overview isn't stored among the views; it is built anew for each request. Other scopes
    // must already exist, or getView throws 404.
    const view = scope === 'overview' ? createOverviewView(workspace) : workspace.getView(scope)
    const [offset, limit] = [Number(query.get('offset') ?? 0), Number(query.get('limit') ?? 1000)]
    // While the service is disconnected, the saved copy is hidden but not deleted, so it is shown
    // again after reconnecting.
    const records = isConnectedNow ? view.records : []
    // The facts are spread first so that the fields below win over facts of the same name, for
    // example `coverage`, which has a default text.
    return {
      ...workspace.source.facts,
      provider,
      scope: view.scope,
      descriptor: view.descriptor,
      location_name: view.name,
      synced_at: isConnectedNow ? view.syncedAt : null,
      refresh_state: view.state,
      saved_count: records.length,
      coverage: describeSyncedData(workspace.source),
      warnings: [],
      connected: isConnectedNow,
      connection_label: workspace.source.label ?? null,
      provider_url: workspace.source.url ?? null,
      settings: workspace.settings,
      available_views: [...workspace.views.values()]
        .filter((other) => !workspace.source.views.includes(other.scope))
        .map((other) => ({
          scope: other.scope,
          descriptor: other.descriptor,
          label: other.name,
        })),
      records: records.slice(offset, offset + limit).map(omitDetailFields),
      has_next: offset + limit < records.length,
    }
  })

  world.on(`POST ${PATH}/refresh`, ({ params: { provider }, json }) => {
    const workspace = getOrCreateWorkspace(provider)
    const { scope = '' } = json<{ scope: string }>()
    // The overview has no records of its own to reload, so refreshing it refreshes all saved
    // views. Those already in progress are skipped.
    const viewsToRefresh =
      scope === 'overview' ? workspace.views.values() : [workspace.getView(scope)]
    for (const view of viewsToRefresh) refreshSavedView(workspace, view)
  })

  world.on(`POST ${PATH}/views`, ({ params: { provider }, json }) => {
    const workspace = getOrCreateWorkspace(provider)
    const { descriptor, source_scope = '', source_record_id } = json<ViewRequest>()
    if (!descriptor?.view) throw refuse(422, 'Choose a view.')
    // When the request names a record, that record's `navigate` value must equal the descriptor
    // exactly. If the record can't be found, undefined is compared and the request fails with 422.
    // Requests without a record ID skip this check.
    const source = workspace.findRecords(source_scope).find(({ id }) => id === source_record_id)
    if (source_record_id !== undefined && !isDeepStrictEqual(source?.['navigate'], descriptor))
      throw refuse(422, 'This record doesn’t link to that page.')
    const scope = getWorkspaceViewKey(descriptor)
    // Opening the same place twice returns the existing view with its records. A new one is added
    // without a sync time, so it stays empty until it is refreshed.
    return { scope: (workspace.views.get(scope) ?? workspace.addView(descriptor, null)).scope }
  })

  world.on(`GET ${PATH}/records/:id`, ({ params, query }) => {
    const workspace = getOrCreateWorkspace(params.provider)
    const record = workspace
      .findRecords(query.get('scope') ?? '')
      .find(({ id }) => id === params.id)
    if (!record) throw refuse(404, 'This record no longer exists.')
    // Lists leave out the details, and this endpoint adds them as top-level fields. They are
    // spread last, so they win over record fields of the same name.
    return { record: { ...omitDetailFields(record), ...record.details } }
  })
  world.on(`GET ${PATH}/threads/:id`, ({ params }) => {
    // Searches the whole source without a scope. An unknown ID gives an empty list of messages
    // instead of an error.
    const record = getOrCreateWorkspace(params.provider).source.records.find(
      ({ id }) => id === params.id,
    )
    return { messages: record?.['thread'] ?? [], coverage: 'All replies so far.' }
  })

  // Stores a proposed change under a random ID without touching any record. The same ID is used
  // later to approve or decline it.
  const createActionForApproval = (provider: string, request: Partial<ActionRequest>) => {
    const workspace = getOrCreateWorkspace(provider)
    const { action = '', scope = '', arguments: given = {} } = request
    const prepared: PreparedAction = {
      id: randomUUID(),
      status: 'preview',
      arguments: given,
      message: null,
      warnings: [],
      uncertain: false,
      run() {
        // applyActionToRecords changes the source first and returns the key of the affected view.
        // Nobody may have opened that view yet; then there is no copy to reload.
        const changed = workspace.views.get(
          applyActionToRecords(workspace.source, action, scope, given),
        )
        // refreshSavedView throws when the service is disconnected. Without this check, the action
        // would fail after the source had already changed, and its status would still be
        // "preview".
        if (changed && workspace.isConnected()) refreshSavedView(workspace, changed)
      },
    }
    workspace.actions.set(prepared.id, prepared)
    return prepared
  }
  // Settles an action once; a second answer gets 409, so a change can't be applied twice. A
  // missing `approve` counts as declining.
  const approveOrRejectAction = (action: PreparedAction, approve = false) => {
    if (action.status !== 'preview')
      throw refuse(409, 'This action was already approved or declined.')
    // Runs before the status changes, so an action that throws stays in "preview" and isn't
    // reported as succeeded.
    if (approve) action.run()
    action.status = approve ? 'succeeded' : 'cancelled'
    action.message = approve ? 'Done.' : 'Nothing was changed.'
    return action
  }
  world.on(`POST ${PATH}/actions`, ({ params: { provider }, json }) =>
    createActionForApproval(provider, json<ActionRequest>()),
  )
  const getPreparedAction = ({ provider, id }: { provider: string; id: string }) => {
    const action = getOrCreateWorkspace(provider).actions.get(id)
    if (!action) throw refuse(404, 'This action no longer exists.')
    return action
  }
  world.on(`GET ${PATH}/actions/:id`, ({ params }) => getPreparedAction(params))
  world.on(`POST ${PATH}/actions/:id`, ({ params, json }) =>
    approveOrRejectAction(getPreparedAction(params), json<{ approve: boolean }>().approve),
  )

  world.on(`GET ${PATH}/history`, ({ params }) => ({
    history: getOrCreateWorkspace(params.provider).history,
  }))
  world.on(`PUT ${PATH}/settings`, ({ params, json }) => {
    const workspace = getOrCreateWorkspace(params.provider)
    // Merges the sent fields into the current ones, so a request may contain just the setting that
    // changed.
    workspace.settings = { ...workspace.settings, ...json<typeof workspace.settings>() }
    return { settings: workspace.settings }
  })
  world.on(`POST ${PATH}/test`, ({ params }) => {
    // A disconnected service is a normal result here, reported through `ok`, whereas a refresh or
    // live search would throw 409.
    const ok = getOrCreateWorkspace(params.provider).isConnected()
    const message = ok ? 'The service is responding.' : 'Connect this service first.'
    return {
      ok,
      message,
      checked_at: new Date().toISOString(),
      coverage: 'Checked with one request.',
    }
  })

  world.on(`GET ${PATH}/options`, ({ params: { provider } }) => ({
    preview: provider === 'procore' && !getOrCreateWorkspace(provider).isConnected(),
    connections:
      provider === 'onedrive' && getOrCreateWorkspace(provider).isConnected() ? DRIVES : [],
    selected_connection: getOrCreateWorkspace(provider).connection,
  }))
  world.on(`PUT ${PATH}/connection`, ({ params, json }) => {
    const { connection_uuid: id = '' } = json<{ connection_uuid: string }>()
    if (!DRIVES.some((drive) => drive.id === id))
      throw refuse(404, 'This account no longer exists.')
    getOrCreateWorkspace(params.provider).connection = id
  })
  world.on(`GET ${PATH}/preview`, ({ query }) => {
    // The sample project is the same for any provider in the path, and a view without samples
    // gives an empty list.
    const view = query.get('view') ?? 'rfis'
    return {
      scope: view,
      descriptor: { view, company_id: 'sample', project_id: 'sample' },
      records: SAMPLE_PROJECT[view] ?? [],
      coverage: 'Sample records.',
    }
  })

  // Searches the source directly, so results include changes that the saved views haven't picked
  // up yet.
  world.on(`POST ${PATH}/live`, ({ params: { provider }, json }) => {
    const workspace = getOrCreateWorkspace(provider)
    if (!workspace.isConnected())
      throw refuse(409, 'Connect this service first, under Integrations.')
    const { view = '', q = '' } = json<{ view: string; q: string }>()
    return {
      records: workspace
        .findRecords(view)
        .filter(({ name = '' }) => name.toLowerCase().includes(q.toLowerCase()))
        .map(({ in: _place, id, ...record }) => ({ ...record, provider_id: id, selection: id })),
      summary: view === 'balance' ? { open_balances: 3, over_90_days: 1 } : null,
      coverage: 'Live records from the selected period.',
      checked_at: new Date().toISOString(),
      provider_url: workspace.source.url,
      timezone: workspace.source.facts?.['timezone'],
    }
  })
  return {
    getWorkspace: getOrCreateWorkspace,
    refresh: refreshSavedView,
    prepareAction: createActionForApproval,
    approveOrReject: approveOrRejectAction,
  }
}

const DRIVES = [
  { id: '5f0c8f0e-6f6e-4f0b-9a53-0d1f5f6f7b01', name: 'Office · Microsoft 365' },
  { id: '5f0c8f0e-6f6e-4f0b-9a53-0d1f5f6f7b02', name: 'Maya’s own' },
]

/**
 * Returns the key of an external service's view: its name and the id of the folder, channel or
 * project that it shows, for example "files:photos".
 */
function getWorkspaceViewKey({ view, ...where }: Descriptor): string {
  // The first ID present in the order of INNERMOST wins. A descriptor with view "files", folder_id
  // "photos" and project_id "p1" gives "files:photos"; without any of these IDs the key is just
  // "files".
  const within = INNERMOST.map((name) => where[name]).find(Boolean)
  return within ? `${view}:${within}` : view
}
/**
 * The order matters: narrower places come before the ones that contain them. Changing it changes
 * the keys of views and so which records they find.
 */
const INNERMOST = [
  'folder_id',
  'channel_id',
  'board_id',
  'project_id',
  'repo',
  'workspace_id',
  'company_id',
]

/**
 * Drops the bulky or internal fields before records are sent in a list. The record and thread
 * endpoints deliver the details and the thread.
 */
const omitDetailFields = ({
  details: _details,
  in: _place,
  thread: _thread,
  ...record
}: OutsideRecord) => record

interface OverviewSource {
  source: { views: readonly string[] }
  views: Map<string, SavedView>
  findRecords: (scope: string) => unknown[]
}

/**
 * Builds a view with one row for each of the source's own views, whose status is the number of
 * records. The count comes from the source, so it can be ahead of the saved copies.
 */
const createOverviewView = ({ source, views, findRecords }: OverviewSource): SavedView => {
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

/**
 * Applies an approved change to the sample records of an external service. Returns the key of the
 * view that contains the changed record.
 */
function applyActionToRecords(
  { records, facts }: OutsideSource,
  action: string,
  scope: string,
  actionArguments: Record<string, unknown>,
): string {
  // Tries the names in the given order and skips values that aren't text. An empty string still
  // counts as found.
  const getFirstTextArgument = (...names: string[]) =>
    names
      .map((name) => actionArguments[name])
      .find((value): value is string => typeof value === 'string')
  const now = new Date().toISOString()
  const record = records.find(({ id }) => id === getFirstTextArgument(...RECORD_ID_FIELDS))
  // Changes the record in place and reads its view afterwards, so a record moved to another folder
  // returns the key of its new view. Without a matching record nothing changes and the requested
  // scope is returned.
  const updateRecordAndGetViewKey = (values: object) =>
    record ? Object.assign(record, values, { updated_at: now }).in : scope
  const comment = getFirstTextArgument('comment', 'text', 'content', 'note')
  // Needs an existing record. Text without one, such as the content of a new page, goes on to the
  // later checks.
  if (comment && record) {
    const comments = (record.details?.['comments'] ?? []) as object[]
    const all = [...comments, { author: 'You', created_at: now, text: comment }]
    // Builds a new details object and keeps the count equal to the length of the list.
    record.details = { ...record.details, comments: all, comments_count: all.length }
    return updateRecordAndGetViewKey({})
  }
  const status =
    getFirstTextArgument('new_status') ?? getFirstColumnValueLabel(actionArguments['column_values'])
  if (status) return updateRecordAndGetViewKey({ status })
  if (action === 'complete')
    return updateRecordAndGetViewKey(
      actionArguments['completed'] === false
        ? { status: 'Open', completed: false }
        : { status: 'Completed', completed: true },
    )
  if (action === 'rename')
    return updateRecordAndGetViewKey({ name: getFirstTextArgument('new_name') })
  if (action === 'confirm') return updateRecordAndGetViewKey({ status: 'Confirmed' })
  const list = getFirstTextArgument('list_id', 'group_id')
  const availableLists = (facts?.['groups'] ?? []) as { id: string; name: string }[]
  const group = availableLists.find(({ id }) => id === list)?.name
  // The list's name doubles as the status. In a source whose groups include "doing" with the name
  // "Doing", a card with list_id "doing" gets the status "Doing".
  const inList = list ? { list_id: list, group, status: group } : {}
  if (action === 'move')
    return updateRecordAndGetViewKey(
      list ? inList : { in: `files:${getFirstTextArgument('destination_id')}` },
    )
  // These names change an existing record's date. `due_at` is deliberately not among them: a task
  // for matter "M-**17" with due_at "2030-03-01" passes this check and becomes a new record in
  // "tasks".
  const due = getFirstTextArgument('due', 'due_on', 'date_due', 'appointment_at')
  const chair = actionArguments['operatory_id']
  if (due)
    return updateRecordAndGetViewKey({
      due_at: due,
      ...(chair ? { owner: `Chair ${Number(chair)}` } : {}),
    })
  const [hours, end] = [actionArguments['duration_hours'], getFirstTextArgument('end_at')]
  const newRecord: OutsideRecord = {
    in: getViewKeyOfNewRecord(action, scope, record),
    id: randomUUID().slice(0, 8),
    name:
      getFirstTextArgument(
        'name',
        'summary',
        'title',
        'subject',
        'message',
        'notes',
        'description',
      ) ?? action,
    status: getFirstTextArgument('status_name') ?? 'New',
    workflow: getFirstTextArgument('record_type_name', 'issue_type'),
    project: getFirstTextArgument('project_key'),
    due_at: getFirstTextArgument('due_at', 'due_date', 'start_at', 'date'),
    from_date: getFirstTextArgument('from_date'),
    to_date: getFirstTextArgument('to_date'),
    description: getFirstTextArgument('description', 'notes', 'question', 'body'),
    updated_at: now,
    created_at: now,
    ...inList,
    ...(hours !== undefined && { fields: [{ name: 'Hours', value: hours }] }),
    ...(end && { fields: [{ name: 'Ends', value: formatDateAndTime(end) }] }),
    ...(action === 'folder' && { folder: true, is_folder: true }),
  }
  records.push(newRecord)
  return newRecord.in
}

/**
 * Argument names that can refer to an existing record. If a request has several, the first in this
 * order is used.
 */
const RECORD_ID_FIELDS = [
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
 * Returns the view of an external service that lists a new record. It can differ from the view in
 * which the user has created the record: a message to a channel is listed among the channel's
 * messages.
 */
function getViewKeyOfNewRecord(
  action: string,
  scope: string,
  parentRecord: OutsideRecord | undefined,
): string {
  if (action === 'send' && parentRecord?.in === 'channels') return `messages:${parentRecord.id}`
  // A task created from "matters" is listed in "tasks". Actions not named here, such as "create",
  // keep the scope they came from, for example "cards:crew".
  return { task: 'tasks', page: 'pages', time: 'time', calendar: 'calendar' }[action] ?? scope
}

/**
 * Reads only the first column: a value like { state: { label: 'Done' } } gives "Done". Missing or
 * empty values give undefined, so the caller goes on to its next check.
 */
const getFirstColumnValueLabel = (columnValues: unknown) =>
  Object.values((columnValues ?? {}) as Record<string, { label?: string }>)[0]?.label
