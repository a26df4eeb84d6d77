import { expect, test, vi } from 'vitest'
import { getDestinationSetupPage, getDestinationStatusText } from './destinationSetup.ts'
import { runSignupWorkflowAction, loadSignupActivity } from './signups/signups.ts'
import { getWorkflowStepDisplay, getWorkflowStepsWithSuggestions } from './workflowSteps.ts'
import {
  loadWorkflowLogs,
  type Destinations,
  type Workflow,
  type WorkflowDestination,
} from './workflows.ts'

const source = (facts: Partial<WorkflowDestination>) => facts as WorkflowDestination
const workflow = (slug: string, ...ids: string[]) =>
  ({ slug, steps: ids.map((id) => ({ id, name: id })) }) as Workflow

test.each([
  ['estimate', ['capture', 'notify'], 'CAPTURE CRM NOTIFY'],
  ['meeting-request', ['capture', 'notify', 'email'], 'CAPTURE CRM CALENDAR NOTIFY EMAIL'],
  ['meeting-request', ['calendar', 'capture', 'email'], 'CALENDAR CAPTURE CRM EMAIL'],
  ['tech-support', ['crm', 'capture'], 'CRM CAPTURE TICKETING'],
])('the workflow %s with the steps %j is displayed as %s', (slug, steps, drawn) => {
  const names = getWorkflowStepsWithSuggestions(workflow(slug, ...steps), {}).map(
    ({ heading }) => heading,
  )
  expect(names.join(' ')).toBe(drawn)
})

test('workflow runs and signup workflows can have strings as IDs, which are sent back unchanged', async () => {
  const activity = [{ id: 'e1' }]
  const answer = { logs: [{ id: 'run-1' }], workflows: [{ id: '07', version: 2, activity }] }
  const fetch = vi.fn(async (..._request: unknown[]) => Response.json(answer))
  vi.stubGlobal('fetch', fetch)
  expect((await loadWorkflowLogs(4, 1)).items).toMatchObject(answer.logs)
  const { workflows } = await loadSignupActivity()
  expect(workflows).toMatchObject(answer.workflows)
  await runSignupWorkflowAction(workflows[0]!, 'pause')
  const body = JSON.stringify({ id: '07', version: 2, action: 'pause' })
  expect(fetch.mock.lastCall?.[1]).toMatchObject({ body })
})

test.each<[Destinations, string, string]>([
  [{}, 'Setup needed', 'Choose crm destination'],
  [{ crm: source({ status: 'not_selected' }) }, 'Bypassed', 'Choose crm destination'],
  [
    { crm: source({ status: 'disconnected', action_label: 'Reconnect', setup_action: 'profile' }) },
    'Setup needed',
    'Reconnect crm in Profile',
  ],
  [
    { crm: source({ status: 'ready', label: 'HubSpot', target_name: 'Roofs' }) },
    'HubSpot · Roofs',
    'Change CRM destination',
  ],
])('a CRM step with the destinations %j shows "%s"', (destinations, sub, label) => {
  const step = getWorkflowStepDisplay(
    { kind: 'crm', heading: 'CRM', caption: 'Contact' },
    destinations,
  )
  expect([step.caption, step.destination?.label]).toEqual([sub, label])
})

test.each([
  [null, 'integrations'],
  [{ setup_action: 'destinations', status: 'disconnected' }, 'settings'],
  [{ status: 'disconnected' }, 'integrations'],
  [{ status: 'needs_destination' }, 'settings'],
  [{ setup_action: 'profile', status: 'ready' }, 'profile'],
])('a destination with %j is set up in %s', (facts, place) => {
  expect(getDestinationSetupPage(facts && source(facts))).toBe(place)
})

test('a workflow destination without a status asks the user to connect and choose a provider', () => {
  expect(getDestinationStatusText(null)).toBe('Connect and choose a provider')
})
