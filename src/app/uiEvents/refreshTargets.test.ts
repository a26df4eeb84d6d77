import { expect, test } from 'vitest'
import { createStaleResourceFinder } from './refreshTargets.ts'

function setUp() {
  let time = 0
  const targetsOf = createStaleResourceFinder(() => time)
  return { targetsOf, pass: (ms: number) => (time += ms) }
}

test('a change that the service reports twice within five seconds is only handled once', () => {
  const { targetsOf, pass } = setUp()
  const event = { type: 'resource_changed', operation_id: 'a', panels: ['plans', 'goals', 'plans'] }
  expect(targetsOf(event)).toEqual(['plans', 'goals'])
  expect(targetsOf(event)).toEqual([])
  expect(targetsOf({ ...event, operation_id: 'b' })).toEqual(['plans', 'goals'])
  pass(5001)
  expect(targetsOf(event)).toEqual(['plans', 'goals'])
})

test('an event that asks to refresh a panel is ignored if a change to the panel’s data was reported just before', () => {
  const { targetsOf, pass } = setUp()
  targetsOf({ type: 'resource_deleted', panels: ['daily_tasks'] })
  pass(1000)
  expect(targetsOf({ type: 'panel_refresh', panel: 'daily_tasks' })).toEqual([])
  pass(600)
  expect(targetsOf({ type: 'panel_refresh', panel: 'tasks' })).toEqual(['daily_tasks'])
})

test.each([
  ['an unknown resource', { type: 'resource_changed', panels: ['weather', 3] }, []],
  ['an unknown kind', { type: 'celebration', panels: ['plans'] }, []],
  [
    'the domain of email preferences',
    { type: 'resource_changed', domain: 'email_preferences' },
    ['email_preferences'],
  ],
])('resources to refresh for %s', (_what, event, targets) => {
  expect(setUp().targetsOf(event as { type: string })).toEqual(targets)
})
