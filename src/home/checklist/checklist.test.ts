import { expect, onTestFinished, test, vi } from 'vitest'
import { announce } from '../../lib/events.ts'
import { createChecklist, isPending, type GettingStartedStatus } from './createChecklist.ts'
import { stepPathParts } from './stepPath.ts'
import { dismissChecklist, groupAfter, withStepDone } from './steps.ts'

test.each([
  ['', [], ''],
  [
    'Right sidebar icon > My Files (left) - optional',
    ['Right sidebar icon', 'My Files'],
    'optional',
  ],
  ['A - b - c', ['A'], 'b - c'],
  ['Projects (all) and plans > Goals', ['Projects and plans', 'Goals'], ''],
])('stepPathParts splits the description "%s"', (description, places, note) => {
  expect(stepPathParts(description)).toEqual({ places, note })
})

test('completing a checklist group opens the first unfinished one', () => {
  const group = (id: string, ...done: boolean[]) => ({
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
    groups: [group('a', true, false), group('b', true), group('c', false, false)],
    completed: 2,
    total: 5,
    dismissed: false,
  }
  const next = withStepDone(status, 'a-1')
  expect(next).toMatchObject({ completed: 3, total: 5 })
  expect(groupAfter(next, 'a-1')).toBe('c')
  expect(groupAfter(withStepDone(next, 'c-0'), 'c-0')).toBeNull()
})

test('the checklist is requested again after a failure, and stays hidden once it was dismissed', async () => {
  const sent = { completed: 3, total: 7, dismissed: false }
  const answers: Promise<Response>[] = []
  const fetch = vi.fn(() => answers.shift() ?? Promise.resolve(Response.json(sent)))
  vi.stubGlobal('window', new EventTarget())
  vi.stubGlobal('fetch', fetch)
  onTestFinished(() => void vi.unstubAllGlobals())
  const away = () => Promise.resolve(new Response('', { status: 503 }))
  answers.push(away(), away())
  const checklist = createChecklist()
  checklist.start()
  checklist.lookAgain()
  await vi.waitFor(() => expect(checklist.getState().isLoading).toBe(false))
  expect(fetch).toHaveBeenCalledTimes(1)
  announce('quorvin:user-returned')
  await vi.waitFor(() => expect(answers).toEqual([]))
  checklist.lookAgain()
  await vi.waitFor(() => expect(isPending(checklist.getState())).toBe(true))

  let arrive = () => {}
  const late = new Promise<Response>((resolve) => {
    arrive = () => resolve(Response.json(sent))
  })
  answers.push(late, Promise.resolve(Response.json({ success: true })))
  announce('quorvin:user-returned')
  await dismissChecklist(checklist)
  arrive()
  await new Promise((over) => setTimeout(over))
  expect(isPending(checklist.getState())).toBe(false)
  const asked = fetch.mock.calls.length
  announce('quorvin:user-returned')
  checklist.lookAgain()
  expect(fetch).toHaveBeenCalledTimes(asked)
})
