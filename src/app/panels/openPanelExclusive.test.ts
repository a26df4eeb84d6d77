import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createStore } from '../../lib/storage.ts'
import { createLayout } from '../state/layout.ts'
import { createTestApp, emptyPanel } from '../state/testApp.ts'
import { openPanelExclusive } from './openPanelExclusive.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const setUp = () =>
  createTestApp([
    emptyPanel('daily_tasks'),
    emptyPanel('goals'),
    emptyPanel('plans', { opensOn: { focusPlanId: null } }),
  ])

test('a panel opens when the others have left, its code on the way since the tap', () => {
  const { app, open } = setUp()
  app.panels.open('daily_tasks')
  app.menus.toggle('tools')

  openPanelExclusive(app, { panel: 'plans', on: { focusPlanId: 7 } })
  expect(open()).toEqual([])
  expect(app.panels.getState().plans?.code.status).toBe('loading')
  expect(app.menus.getState().open).toBeNull()

  vi.advanceTimersByTime(319)
  expect(open()).toEqual([])
  vi.advanceTimersByTime(1)
  expect(open()).toEqual(['plans'])
  expect(app.panels.getState().plans?.on).toEqual({ focusPlanId: 7 })
})

test('on a phone a panel comes over the others at once; one that is open leaves and begins anew', () => {
  const { app: wide, open } = setUp()
  const screen = { width: 390, height: 844, isTablet: false }
  const layout = createLayout(
    () => screen,
    createStore(() => undefined),
  )
  const app = { ...wide, layout }
  app.panels.open('goals')
  openPanelExclusive(app, { panel: 'plans' })
  vi.advanceTimersByTime(0)
  expect(open()).toEqual(['plans'])

  openPanelExclusive(app, { panel: 'plans' })
  vi.advanceTimersByTime(319)
  expect(open()).toEqual([])
  vi.advanceTimersByTime(1)
  expect(open()).toEqual(['plans'])
})

test('of two openings the later one counts', () => {
  const { app, open } = setUp()
  openPanelExclusive(app, { panel: 'daily_tasks' })
  vi.advanceTimersByTime(200)
  openPanelExclusive(app, { panel: 'plans' })
  vi.runAllTimers()
  expect(open()).toEqual(['plans'])
})
