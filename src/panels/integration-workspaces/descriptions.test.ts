/*
 * Checks the workspace configurations as plain data, without rendering a panel. The tests pass raw
 * data like that of a service through `readSnapshot` and `readRecord`, so the expected columns,
 * buttons, tabs and labels also depend on how those functions read it. Forms are reached the way a
 * user would reach them, by the label of their button, and then asked for their options or for the
 * arguments they would send.
 */
import { expect, test } from 'vitest'
import { getBoardsConfig } from './boards/boards.ts'
import { getCollectionWorkspaceConfig } from './collections/getCollectionWorkspaceConfig.ts'
import { getJobsWorkspaceConfig } from './jobs/jobs.ts'
import { toActionArguments } from './practice/practice.ts'
import { getProviderWorkspaceConfig } from './providers/getProviderWorkspaceConfig.ts'
import type { WorkspaceView } from './workspace/views.ts'
import type { WorkspaceConfig } from './workspace/workspaceConfig.ts'
import { readRecord, readSnapshot, type Descriptor } from './workspace/records.ts'

/**
 * Uses the view type as the ID as well, which matters for services that compare `view.id`, such as
 * JobNimbus with "jobs" and "tasks". The `facts` are spread last, so they can add to the snapshot
 * or replace its defaults.
 */
const createView = (descriptor: Descriptor, facts: object = {}): WorkspaceView => {
  const snapshot = readSnapshot({ synced_at: '2026-12-22T07:00:00Z', descriptor, ...facts })
  return {
    id: descriptor.view,
    type: descriptor.view,
    descriptor,
    name: snapshot.location_name,
    snapshot,
    isSample: false,
    accountId: '',
  }
}

/**
 * Joining the headings into one text checks their order too. Columns without a heading are
 * dropped.
 */
const getColumnHeadings = (config: WorkspaceConfig, view: WorkspaceView) =>
  Object.values(config.getColumnHeadings(view)).filter(Boolean).join(', ')
/**
 * The fields in `record` are added to a minimal record and can replace its ID and name.
 */
const getButtonLabels = (config: WorkspaceConfig, view: WorkspaceView, record: object = {}) =>
  config
    .getRecordActions(readRecord({ id: 'r1', name: 'Roof', ...record })!, view)
    .map(({ label }) => label)
    .join(', ')

// Each row has a configuration, the opened view, its column headings and its buttons. Descriptors
// carry location keys such as `channel_id` or `repo` where the view lies inside something. In the
// JobNimbus row, a task can only be completed, because the service returns early for tasks,
// without the buttons for notes and further tasks.
test.each<[WorkspaceConfig, Descriptor, string, string]>([
  [
    getProviderWorkspaceConfig('zoho'),
    { view: 'contacts' },
    'Owner, Updated / created',
    'Read details, Add note, Ask Quorvin',
  ],
  [
    getProviderWorkspaceConfig('hubspot'),
    { view: 'deals' },
    'Stage, Owner, Updated / created',
    'Read details, Add note, Change stage with QV, Ask Quorvin',
  ],
  [
    getProviderWorkspaceConfig('slack'),
    { view: 'channels' },
    'Visibility, Created',
    'Read details, Send message, Ask Quorvin',
  ],
  [
    getProviderWorkspaceConfig('slack'),
    { view: 'messages', channel_id: 'jobs' },
    'Status, Author, Updated / created',
    'Read details, Send to channel, Read thread, Ask Quorvin',
  ],
  [
    getProviderWorkspaceConfig('dropbox'),
    { view: 'files' },
    'Sharing, Updated / created',
    'Read details, Share with QV, Ask Quorvin',
  ],
  [getBoardsConfig('asana'), { view: 'workspaces' }, 'Updated', 'Browse projects, Ask Quorvin'],
  [
    getBoardsConfig('trello'),
    { view: 'cards', board_id: 'b' },
    'List / status, Members, Updated',
    'Read details, Add comment, Set due date, Move to list, Ask Quorvin',
  ],
  [
    getBoardsConfig('monday'),
    { view: 'items', board_id: 'b' },
    'Status, People, Updated',
    'Read details, Add update, Ask Quorvin',
  ],
  [
    getJobsWorkspaceConfig('jobnimbus'),
    { view: 'tasks' },
    'Status, Assignee, Updated',
    'Read details, Complete task, Ask Quorvin',
  ],
  [
    getCollectionWorkspaceConfig('github'),
    { view: 'branches', repo: 'site' },
    'Status, Updated',
    'Browse, Ask Quorvin',
  ],
  [
    getCollectionWorkspaceConfig('procore'),
    { view: 'projects', company_id: '4' },
    'Status, Updated',
    'View project, Read details, Ask Quorvin',
  ],
])(
  'the $provider workspace displays the columns and actions of the opened view',
  (config, descriptor, columns, actions) => {
    const view = createView(descriptor)
    expect(getColumnHeadings(config, view)).toBe(columns)
    expect(getButtonLabels(config, view)).toBe(actions)
  },
)

test('a flag of a record counts as true if the service sends 1 or “1”', () => {
  const asana = getBoardsConfig('asana')
  // Not every action has a form, as some only browse, so `'form' in offer` is needed before
  // reading it. `flatMap` filters and unwraps in one step.
  const [reopen] = asana
    .getRecordActions(
      readRecord({ id: '7', completed: 1 })!,
      createView({ view: 'tasks', project_id: 'p' }),
    )
    .flatMap((offer) => ('form' in offer && offer.label === 'Reopen task' ? [offer.form] : []))
  // The button to reopen a task exists only if `completed: 1` was read as true. If it's missing,
  // `reopen` is undefined and the comparison fails.
  expect(reopen?.toArguments?.(reopen.values)).toEqual({ completed: false })
  const drive = getCollectionWorkspaceConfig('onedrive')
  // The shared flag outweighs the folder flag: if "1" weren't read as true, Browse, Rename and
  // Move would appear.
  const shared = { folder: 1, shared_view: '1' }
  expect(getButtonLabels(drive, createView({ view: 'shared' }), shared)).toBe('Ask Quorvin')
  // The opposite case: 0 has to count as false, or all three buttons would vanish.
  const folder = { folder: '1', shared_view: 0 }
  expect(getButtonLabels(drive, createView({ view: 'files' }), folder)).toBe(
    'Browse, Rename, Move, Ask Quorvin',
  )
})

test('changing a status in monday.com sends it as the value of its column, and the user reviews the change with the name of the column', () => {
  const monday = getBoardsConfig('monday')
  const view = createView(
    { view: 'items', board_id: 'b' },
    { columns: [{ id: 'c1', name: 'State', type: 'status', labels: { 1: 'Done' } }] },
  )
  // The record has no status of its own. The form depends on the status column in the snapshot
  // above.
  const [form] = monday
    .getRecordActions(readRecord({ id: '7' })!, view)
    .flatMap((offer) => ('form' in offer && offer.label === 'Change status' ? [offer.form] : []))
  // The user's two choices, column and label, merge into a single argument with the column's ID as
  // its key.
  const sent = form?.toArguments?.({ ...form.values, column_id: 'c1', status_label: 'Done' })
  expect(sent).toEqual({ column_values: { c1: { label: 'Done' } } })
  // The ID `c1` is looked up among the snapshot's columns, so the user reads "State" instead.
  expect(monday.describeArgument('column_values', sent?.['column_values'], view, {})).toEqual([
    'Status',
    'State: Done',
  ])
})

test('changing the status of a job offers the statuses of its workflow, or a text field if the workflow is unknown', () => {
  const view = createView(
    { view: 'jobs' },
    { workflows: [{ name: 'Repair', statuses: [{ name: 'Sold' }, { name: 'Paid' }] }] },
  )
  // Returns the field for the new status from the form of a job with the given workflow.
  const getStatusField = (workflow: string) =>
    getJobsWorkspaceConfig('jobnimbus')
      .getRecordActions(readRecord({ id: '7', workflow })!, view)
      .flatMap((offer) => ('form' in offer && offer.label === 'Change status' ? [offer.form] : []))
      .flatMap(({ fields }) => fields)
      .find(({ name }) => name === 'new_status')
  // Options can depend on the values entered so far. This menu ignores them, so an empty object is
  // enough.
  expect(
    getStatusField('Repair')
      ?.options?.({})
      .map(({ value }) => value),
  ).toEqual(['Sold', 'Paid'])
  // The snapshot knows only "Repair", so the field for "Snow" gets no menu settings and stays a
  // text field.
  expect(getStatusField('Snow')?.options).toBeUndefined()
})

test('switching from the files of a GitHub repository to another tab removes the file path', () => {
  const here = { view: 'files', owner: 'maya', repo: 'site', branch: 'main', path: 'src' }
  const tabs = getCollectionWorkspaceConfig('github').getTabs(createView(here))
  // Only `path` disappears. The branch stays, so the user remains on "main".
  expect(tabs.find(({ value }) => value === 'issues')?.to).toEqual({
    view: 'issues',
    owner: 'maya',
    repo: 'site',
    branch: 'main',
  })
})

test('rescheduling an appointment sends its time with seconds, and IDs as numbers', () => {
  // The value of a date and time input has a "T" and may lack seconds, while the request needs a
  // space and ":00". The ID also arrives as text from the form.
  expect(
    toActionArguments('reschedule', { appointment_at: '2024-05-01T14:30', operatory_id: '3' }),
  ).toEqual({ appointment_at: '2024-05-01 14:30:00', operatory_id: 3 })
})

test('the review of a change and the menu of saved locations show names instead of IDs, if the names are known', () => {
  // The record's ID is the number 7 but the argument is the text "7", so the lookup must not
  // depend on the type.
  const jobs = createView({ view: 'jobs' }, { records: [{ id: 7, name: 'Oak Lane' }] })
  expect(getJobsWorkspaceConfig('jobnimbus').describeArgument('job_id', '7', jobs, {})).toEqual([
    'Job',
    'Oak Lane',
  ])
  const view = createView(
    { view: 'rfis', company_id: 77, project_id: 501 },
    {
      location_name: 'Riverside',
      available_views: [
        { scope: 'a', descriptor: { view: 'projects', company_id: 77 }, label: 'Lake Builders' },
        { scope: 'b', descriptor: { view: 'rfis', project_id: '502' }, label: null },
      ],
    },
  )
  const procore = getCollectionWorkspaceConfig('procore')
  // The name of company 77 comes from the label of the saved view of its projects.
  expect(procore.describeArgument('company_id', '77', view, {})).toEqual([
    'Company',
    'Lake Builders',
  ])
  // Project 501 is the open one, so its name is the snapshot's `location_name`.
  expect(procore.describeArgument('project_id', '501', view, {})).toEqual(['Project', 'Riverside'])
  // Nothing mentions company 78, so its ID is displayed unchanged.
  expect(procore.describeArgument('company_id', '78', view, {})).toEqual(['Company', '78'])
  // The first entry is the top level, which isn't among the saved views. The last one has no
  // label, so its text is built from its descriptor.
  expect(procore.getLocation?.(view).saved.map(({ label }) => label)).toEqual([
    'Companies',
    'Lake Builders · Projects',
    'Project 502 · RFIs',
  ])
})

test.each<[Descriptor, string[]]>([
  [{ view: 'files', folder_id: 'photos' }, ['Files', 'Plans']],
  [{ view: 'shared', folder_id: 'tom' }, ['Shared with me', 'Plans']],
])(
  'inside a Google Drive folder, the menu of saved locations also contains the top level: %j',
  (descriptor, labels) => {
    const view = createView(descriptor, { available_views: [{ scope: 'plans', label: 'Plans' }] })
    // `createView` would set the ID to "files" or "shared", like at the top level, so the folder
    // gets an ID of its own.
    const { saved } = getProviderWorkspaceConfig('google_drive').getLocation!({
      ...view,
      id: 'folder',
    })
    expect(saved.map(({ label }) => label)).toEqual(labels)
  },
)
