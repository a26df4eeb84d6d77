import { expect, test } from 'vitest'
import { describeBoards } from './boards/boards.ts'
import { describeCollection } from './collections/collections.ts'
import { describeJobs } from './jobs/jobs.ts'
import { toArguments } from './practice/practice.ts'
import { describeProvider } from './providers/providers.ts'
import type { Description, Place } from './workspace/description.ts'
import { readRecord, readSnapshot, type Descriptor } from './workspace/records.ts'

const createPlace = (descriptor: Descriptor, facts: object = {}): Place => {
  const snapshot = readSnapshot({ synced_at: '2026-12-22T07:00:00Z', descriptor, ...facts })
  return {
    scope: descriptor.view,
    descriptor,
    name: snapshot.location_name,
    snapshot,
    isSample: false,
    connection: '',
  }
}

const getHeadings = (description: Description, place: Place) =>
  Object.values(description.getColumns(place)).filter(Boolean).join(', ')
const getButtonLabels = (description: Description, place: Place, record: object = {}) =>
  description
    .getRecordActions(readRecord({ id: 'r1', name: 'Roof', ...record })!, place)
    .map(({ label }) => label)
    .join(', ')

test.each<[Description, Descriptor, string, string]>([
  [
    describeProvider('zoho'),
    { view: 'contacts' },
    'Owner, Updated / created',
    'Read details, Add note, Ask Quorvin',
  ],
  [
    describeProvider('hubspot'),
    { view: 'deals' },
    'Stage, Owner, Updated / created',
    'Read details, Add note, Change stage with QV, Ask Quorvin',
  ],
  [
    describeProvider('slack'),
    { view: 'channels' },
    'Visibility, Created',
    'Read details, Send message, Ask Quorvin',
  ],
  [
    describeProvider('slack'),
    { view: 'messages', channel_id: 'jobs' },
    'Status, Author, Updated / created',
    'Read details, Send to channel, Read thread, Ask Quorvin',
  ],
  [
    describeProvider('dropbox'),
    { view: 'files' },
    'Sharing, Updated / created',
    'Read details, Share with QV, Ask Quorvin',
  ],
  [describeBoards('asana'), { view: 'workspaces' }, 'Updated', 'Browse projects, Ask Quorvin'],
  [
    describeBoards('trello'),
    { view: 'cards', board_id: 'b' },
    'List / status, Members, Updated',
    'Read details, Add comment, Set due date, Move to list, Ask Quorvin',
  ],
  [
    describeBoards('monday'),
    { view: 'items', board_id: 'b' },
    'Status, People, Updated',
    'Read details, Add update, Ask Quorvin',
  ],
  [
    describeJobs('jobnimbus'),
    { view: 'tasks' },
    'Status, Assignee, Updated',
    'Read details, Complete task, Ask Quorvin',
  ],
  [
    describeCollection('github'),
    { view: 'branches', repo: 'site' },
    'Status, Updated',
    'Browse, Ask Quorvin',
  ],
  [
    describeCollection('procore'),
    { view: 'projects', company_id: '4' },
    'Status, Updated',
    'View project, Read details, Ask Quorvin',
  ],
])(
  '$provider displays the columns and actions of the opened view',
  (description, view, columns, actions) => {
    const place = createPlace(view)
    expect(getHeadings(description, place)).toBe(columns)
    expect(getButtonLabels(description, place)).toBe(actions)
  },
)

test('completed tasks can be reopened, and shared files can’t be changed, even if the service sends 1 or “1” instead of true', () => {
  const asana = describeBoards('asana')
  const [reopen] = asana
    .getRecordActions(
      readRecord({ id: '7', completed: 1 })!,
      createPlace({ view: 'tasks', project_id: 'p' }),
    )
    .flatMap((offer) => ('form' in offer && offer.label === 'Reopen task' ? [offer.form] : []))
  expect(reopen?.toArguments?.(reopen.values)).toEqual({ completed: false })
  const drive = describeCollection('onedrive')
  const shared = { folder: 1, shared_view: '1' }
  expect(getButtonLabels(drive, createPlace({ view: 'shared' }), shared)).toBe('Ask Quorvin')
  const folder = { folder: '1', shared_view: 0 }
  expect(getButtonLabels(drive, createPlace({ view: 'files' }), folder)).toBe(
    'Browse, Rename, Move, Ask Quorvin',
  )
})

test('a status is sent as the value of its column, and the review shows the column’s name', () => {
  const monday = describeBoards('monday')
  const place = createPlace(
    { view: 'items', board_id: 'b' },
    { columns: [{ id: 'c1', name: 'State', type: 'status', labels: { 1: 'Done' } }] },
  )
  const [form] = monday
    .getRecordActions(readRecord({ id: '7' })!, place)
    .flatMap((offer) => ('form' in offer && offer.label === 'Change status' ? [offer.form] : []))
  const sent = form?.toArguments?.({ ...form.values, column_id: 'c1', status_label: 'Done' })
  expect(sent).toEqual({ column_values: { c1: { label: 'Done' } } })
  expect(monday.describeArgument('column_values', sent?.['column_values'], place, {})).toEqual([
    'Status',
    'State: Done',
  ])
})

test('changing the status of a job offers the statuses of its workflow, or a text field if that is unknown', () => {
  const place = createPlace(
    { view: 'jobs' },
    { workflows: [{ name: 'Repair', statuses: [{ name: 'Sold' }, { name: 'Paid' }] }] },
  )
  const getStatusField = (workflow: string) =>
    describeJobs('jobnimbus')
      .getRecordActions(readRecord({ id: '7', workflow })!, place)
      .flatMap((offer) => ('form' in offer && offer.label === 'Change status' ? [offer.form] : []))
      .flatMap(({ fields }) => fields)
      .find(({ name }) => name === 'new_status')
  expect(
    getStatusField('Repair')
      ?.options?.({})
      .map(({ value }) => value),
  ).toEqual(['Sold', 'Paid'])
  expect(getStatusField('Snow')?.options).toBeUndefined()
})

test('switching from the files of a repository to another view removes the path', () => {
  const here = { view: 'files', owner: 'maya', repo: 'site', branch: 'main', path: 'src' }
  const tabs = describeCollection('github').getTabs(createPlace(here))
  expect(tabs.find(({ value }) => value === 'issues')?.to).toEqual({
    view: 'issues',
    owner: 'maya',
    repo: 'site',
    branch: 'main',
  })
})

test('rescheduling an appointment sends the time with seconds, and ids as numbers', () => {
  expect(
    toArguments('reschedule', { appointment_at: '2024-05-01T14:30', operatory_id: '3' }),
  ).toEqual({ appointment_at: '2024-05-01 14:30:00', operatory_id: 3 })
})

test('reviews and saved locations show names instead of ids if they are known', () => {
  const jobs = createPlace({ view: 'jobs' }, { records: [{ id: 7, name: 'Oak Lane' }] })
  expect(describeJobs('jobnimbus').describeArgument('job_id', '7', jobs, {})).toEqual([
    'Job',
    'Oak Lane',
  ])
  const place = createPlace(
    { view: 'rfis', company_id: 77, project_id: 501 },
    {
      location_name: 'Riverside',
      available_views: [
        { scope: 'a', descriptor: { view: 'projects', company_id: 77 }, label: 'Lake Builders' },
        { scope: 'b', descriptor: { view: 'rfis', project_id: '502' }, label: null },
      ],
    },
  )
  const procore = describeCollection('procore')
  expect(procore.describeArgument('company_id', '77', place, {})).toEqual([
    'Company',
    'Lake Builders',
  ])
  expect(procore.describeArgument('project_id', '501', place, {})).toEqual(['Project', 'Riverside'])
  expect(procore.describeArgument('company_id', '78', place, {})).toEqual(['Company', '78'])
  expect(procore.getLocation?.(place).saved.map(({ label }) => label)).toEqual([
    'Companies',
    'Lake Builders · Projects',
    'Project 502 · RFIs',
  ])
})

test.each<[Descriptor, string[]]>([
  [{ view: 'files', folder_id: 'photos' }, ['Files', 'Plans']],
  [{ view: 'shared', folder_id: 'tom' }, ['Shared with me', 'Plans']],
])('the saved locations of a folder include the top level: %j', (descriptor, labels) => {
  const place = createPlace(descriptor, { available_views: [{ scope: 'plans', label: 'Plans' }] })
  const { saved } = describeProvider('google_drive').getLocation!({ ...place, scope: 'folder' })
  expect(saved.map(({ label }) => label)).toEqual(labels)
})
