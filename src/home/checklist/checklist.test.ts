import { expect, test } from 'vitest'
import type { GettingStartedStatus } from './createChecklist.ts'
import { stepPathParts } from './stepPath.ts'
import { groupAfter, withStepDone } from './steps.ts'

test.each([
  ['', [], ''],
  [
    'Right sidebar icon > My Files (left) - optional',
    ['Right sidebar icon', 'My Files'],
    'optional',
  ],
  ['A - b - c', ['A'], 'b - c'],
  ['Projects (all) and plans > Goals', ['Projects and plans', 'Goals'], ''],
])('reads the way in "%s"', (description, places, note) => {
  expect(stepPathParts(description)).toEqual({ places, note })
})

test('a finished group leads to the first one that isn’t', () => {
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
