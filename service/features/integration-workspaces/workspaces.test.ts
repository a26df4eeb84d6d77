/*
 * Runs the simulated workspaces without HTTP: each test builds a world, takes the functions that
 * the feature returns, and drives them directly. A change goes through the same two steps as in
 * the app, prepare and then approve, and the tests check the resulting source records or the saved
 * view's state. The last group sends plain sentences to the assistant and checks which service the
 * reply is about.
 */
import { expect, test } from 'vitest'
import { askAssistant } from '../../assistant/askAssistant.ts'
import { createWorld } from '../../world/world.ts'
import workspaces from './workspaces.ts'

test.each([
  [
    'clio',
    { action: 'task', scope: 'matters', arguments: { selection: 'M-**17', due_at: '2030-03-01' } },
    { in: 'tasks', due_at: '2030-03-01' },
  ],
  [
    'clio',
    { action: 'time', scope: 'matters', arguments: { selection: 'M-**17', duration_hours: 2 } },
    { in: 'time', fields: [{ name: 'Hours', value: 2 }] },
  ],
  [
    'trello',
    { action: 'create', scope: 'cards:crew', arguments: { name: 'Ladders', list_id: 'doing' } },
    { in: 'cards:crew', name: 'Ladders', status: 'Doing', list_id: 'doing' },
  ],
  [
    'jobnimbus',
    { action: 'create', scope: 'jobs', arguments: { name: 'Barn', record_type_name: 'Repair' } },
    { in: 'jobs', name: 'Barn', workflow: 'Repair' },
  ],
])('creating a record in %s keeps all fields: %o', (provider, asked, expected) => {
  // A new world for each case, so records pushed by one case can't show up in another.
  const { getWorkspace, prepareAction, approveOrReject } = createWorld([workspaces]).use(workspaces)
  approveOrReject(prepareAction(provider, asked), true)
  // New records are pushed to the end of the source's list, so the last one is the record just
  // created. Only the listed fields are compared, since the ID and timestamps differ on each run.
  expect(getWorkspace(provider).source.records.at(-1)).toMatchObject(expected)
})

test('completing a task in an integration’s workspace reloads the workspace’s view, and the task can be reopened', () => {
  const { getWorkspace, prepareAction, approveOrReject } = createWorld([workspaces]).use(workspaces)
  const complete = (completed: boolean) =>
    approveOrReject(
      prepareAction('jobnimbus', {
        action: 'complete',
        scope: 'tasks',
        arguments: { task_id: 'T-310', completed },
      }),
      true,
    )
  complete(true)
  // The approval queues the reload before it returns, so the state is visible without waiting for
  // a job.
  expect(getWorkspace('jobnimbus').getView('tasks').state).toBe('queued')
  complete(false)
  // Reads the source's records, not the saved view: that view is still queued, and its copy is
  // replaced only when the reload ends.
  const [task] = getWorkspace('jobnimbus').findRecords('tasks')
  expect(task).toMatchObject({ status: 'Open', completed: false })
})

test.each([
  ['Post to #jobs: We start at seven.', /^Here’s the message for #jobs:\n\n> We start at seven/],
  ['Create a Trello card: Sweep the yard', /cards, in “Next”: \*\*Sweep the yard/],
  ['Read my saved Teams workspace using scope teams.', /^Microsoft Teams isn’t connected/],
  ['Read my saved Monday workspace using scope boards.', /^Monday\.com isn’t connected/],
  ['Read my saved Zoho People leave view in this personal chat.', /^There are 2 .+ absences/],
])('the assistant’s answer to “%s” is about the service that the text names', (text, answer) => {
  expect(askAssistant(createWorld([workspaces]), text)).toMatch(answer)
})
