import { expect, onTestFinished, test, vi } from 'vitest'
import { emitAppEvent } from '../../lib/events.ts'
import {
  createChecklistStore,
  hasRemainingChecklistSteps,
  type GettingStartedStatus,
} from './createChecklistStore.ts'
import { stepPathParts } from './stepPath.ts'
import {
  dismissChecklist,
  findNextGroupIdIfCurrentDone,
  markStepCompletedInStatus,
} from './steps.ts'

test.each([
  ['', [], ''],
  [
    'Right sidebar icon > My Files (left) - optional',
    ['Right sidebar icon', 'My Files'],
    'optional',
  ],
  ['A - b - c', ['A'], 'b - c'],
  ['Projects (all) and plans > Goals', ['Projects and plans', 'Goals'], ''],
])(
  'the description "%s" of a setup step is split into places in the app and a note',
  (description, places, note) => {
    expect(stepPathParts(description)).toEqual({ places, note })
  },
)

test('completing a group of the setup checklist opens the first unfinished group', () => {
  const createGroup = (id: string, ...done: boolean[]) => ({
    id,
    label: id,
    icon: '',
    completed: done.filter(Boolean).length,
    total: done.length,
    steps: done.map((completed, index) => ({
      id: `${id}-${index}`,
      title: '',
      desc: '',
      icon: '',
      action: 'open',
      prompt: '',
      url: '',
      completed,
    })),
  })
  const status: GettingStartedStatus = {
    groups: [createGroup('a', true, false), createGroup('b', true), createGroup('c', false, false)],
    completed: 2,
    total: 5,
    dismissed: false,
  }
  const next = markStepCompletedInStatus(status, 'a-1')
  expect(next).toMatchObject({ completed: 3, total: 5 })
  expect(findNextGroupIdIfCurrentDone(next, 'a-1')).toBe('c')
  expect(findNextGroupIdIfCurrentDone(markStepCompletedInStatus(next, 'c-0'), 'c-0')).toBeNull()
})

test('the setup checklist loads again after a failure, and stays hidden once it was dismissed', async () => {
  const responseBody = { completed: 3, total: 7, dismissed: false }
  const responses: Promise<Response>[] = []
  const fetch = vi.fn(() => responses.shift() ?? Promise.resolve(Response.json(responseBody)))
  vi.stubGlobal('window', new EventTarget())
  vi.stubGlobal('fetch', fetch)
  onTestFinished(() => void vi.unstubAllGlobals())
  const createUnavailableResponse = () => Promise.resolve(new Response('', { status: 503 }))
  responses.push(createUnavailableResponse(), createUnavailableResponse())
  const checklist = createChecklistStore()
  checklist.start()
  checklist.reloadIfUnfinished()
  await vi.waitFor(() => expect(checklist.getState().isLoading).toBe(false))
  expect(fetch).toHaveBeenCalledTimes(1)
  emitAppEvent('quorvin:user-returned')
  await vi.waitFor(() => expect(responses).toEqual([]))
  checklist.reloadIfUnfinished()
  await vi.waitFor(() => expect(hasRemainingChecklistSteps(checklist.getState())).toBe(true))

  let resolveLateResponse = () => {}
  const lateResponse = new Promise<Response>((resolve) => {
    resolveLateResponse = () => resolve(Response.json(responseBody))
  })
  responses.push(lateResponse, Promise.resolve(Response.json({ success: true })))
  emitAppEvent('quorvin:user-returned')
  await dismissChecklist(checklist)
  resolveLateResponse()
  await new Promise((resolve) => setTimeout(resolve))
  expect(hasRemainingChecklistSteps(checklist.getState())).toBe(false)
  const requestCount = fetch.mock.calls.length
  emitAppEvent('quorvin:user-returned')
  checklist.reloadIfUnfinished()
  expect(fetch).toHaveBeenCalledTimes(requestCount)
})
