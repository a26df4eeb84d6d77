/*
 * Sends single messages to createAssistantAnswer and checks the events, the answer text and the
 * records that they leave behind. The helper builds a turn in thread 1, without files or a quick
 * action. A test that looks at records creates its own world and passes it along with each
 * message, so that later messages see earlier changes.
 */
import { expect, test } from 'vitest'
import companyDocuments from '../features/companies/documents.ts'
import contacts from '../features/contacts/contacts.ts'
import dailyTasks from '../features/daily-tasks/tasks.ts'
import leadTracker from '../features/lead-tracker/leads.ts'
import { createWorld } from '../world/world.ts'
import { createAssistantAnswer } from './assistant.ts'

/**
 * The default world is created anew for each call, so calls that pass undefined share neither
 * tasks nor follow-up context.
 */
function ask(world = createWorld([dailyTasks]), text = '') {
  const turn = { world, text, threadId: 1, navigationToken: '', quickAction: '' }
  return createAssistantAnswer({ ...turn, files: [], missingFiles: [] })
}

test.each([
  ['Could you open my tasks, please?', 'daily_tasks'],
  ['show me the document reviews', 'document_review_library'],
  ['Open my dashboard!', 'dashboard'],
])('the chat message “%s” opens the panel “%s”', (text, panel) => {
  // For arrays, toMatchObject also compares the length, so an additional event would fail here.
  expect(ask(undefined, text).events).toMatchObject([{ type: 'workspace_open', panel }])
})

test('tasks can be managed in everyday language, with the same checks as in the app', () => {
  const world = createWorld([dailyTasks])
  const { all } = world.use(dailyTasks)
  const before = all().length
  ask(world, 'Please add a high priority task to order paint.')
  ask(world, 'put sweep the yard on my list')
  expect(all().find(({ title }) => title === 'order paint')?.priority).toBe('high')
  ask(world, 'mark order paint as done')
  expect(all().find(({ title }) => title === 'order paint')?.completed_at).toBeTruthy()
  ask(world, 'delete the task sweep the yard')
  // Two tasks were added and one was deleted, which leaves one more than before.
  expect(all()).toHaveLength(before + 1)
  // The title has about 300 characters. It's refused with a message, and the count below stays the
  // same.
  expect(ask(world, `add a task: ${'long '.repeat(60)}`).text).toMatch(/^Keep the title/)
  expect(all()).toHaveLength(before + 1)
})

test('leads and contacts can be added with a sentence', () => {
  const world = createWorld([leadTracker])
  ask(world, 'Please add a lead: Garden shed roof')
  ask(world, 'add a new contact: Ada Fenwick')
  expect(world.use(leadTracker).leads.all()[0]).toMatchObject({ title: 'Garden shed roof' })
  const added = world
    .use(contacts)
    .all()
    .find(({ first_name }) => first_name === 'Ada')
  expect(added).toMatchObject({ last_name: 'Fenwick' })
})

// The address isn't part of the message, so it has to come from the client's record. The first
// case also checks that a name in lower case is found and capitalized.
test.each([
  ['make an estimate for joan milton', 'Estimate for Joan Milton'],
  ['Make a quote for Joan Milton', 'Quote for Joan Milton'],
])('“%s” creates the document, including the client’s address', (text, name) => {
  const world = createWorld([companyDocuments])
  const { events = [] } = ask(world, text)
  expect(events).toMatchObject([{ type: 'resource_changed', panels: ['company_documents'] }])
  expect(world.use(companyDocuments).documents.all()[0]).toMatchObject({
    name,
    vars: { client_address: '3 Quay Road' },
  })
})

test('the assistant finds prices from earlier conversations, and answers unknown requests with a hint to type “help”', () => {
  expect(ask(undefined, 'How much is the Harbor Street roof?').text).toContain('$11,900')
  expect(ask(undefined, 'Tell me a joke').text).toContain('type **help**')
})
