/*
 * Checks when `openPanelExclusive` and its neighbours close the open panels and when the next one
 * appears, using a fake clock. On wide screens the next panel waits 320 ms for the others to
 * close, while on phones it usually opens over them at once. The remaining tests interrupt that
 * wait with another panel, a conversation or a direct `panels.open`, and check that the outdated
 * navigation doesn't happen.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createStorageWithMemoryFallback } from '../../lib/storage.ts'
import type { App } from '../state/app.ts'
import { createLayoutStore } from '../state/layout.ts'
import { createTestApp, createEmptyPanel } from '../state/testApp.ts'
import { showChatAndNavigate } from './showChatAndNavigate.ts'
import { closePanelsAndNavigate } from './closePanelsAndNavigate.ts'
import { openPanelExclusive } from './openPanelExclusive.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const setUp = () =>
  createTestApp([
    createEmptyPanel('daily_tasks'),
    createEmptyPanel('goals'),
    createEmptyPanel('plans', { defaultTarget: { focusPlanId: null } }),
  ])

test('a panel opens after the others have closed, but its code starts loading immediately', () => {
  const { app, open } = setUp()
  app.panels.open('daily_tasks')
  app.menus.toggle('tools')

  openPanelExclusive(app, { panel: 'plans', target: { focusPlanId: 7 } })
  expect(open()).toEqual([])
  expect(app.panels.getState().plans?.code.status).toBe('loading')
  expect(app.menus.getState().open).toBeNull()

  // One millisecond before the delay of 320 ms ends, the panel must still be closed.
  vi.advanceTimersByTime(319)
  expect(open()).toEqual([])
  vi.advanceTimersByTime(1)
  expect(open()).toEqual(['plans'])
  expect(app.panels.getState().plans?.target).toEqual({ focusPlanId: 7 })
})

test('closing all panels notifies subscribers only about those that were open', () => {
  const { app } = setUp()
  app.panels.open('goals')
  const hear = vi.fn()
  app.panels.subscribe(hear)
  for (const { id } of app.panels.registered) app.panels.close(id)
  // Only `goals` was open, so closing the other registered panels must not notify anyone.
  expect(hear).toHaveBeenCalledTimes(1)
})

function setUpPhone() {
  const { app, open } = setUp()
  const screen = { width: 390, height: 844, isTablet: false }
  const layout = createLayoutStore(
    () => screen,
    createStorageWithMemoryFallback(() => undefined),
  )
  // Only the layout is replaced. The panels are still those of the original app, so `open` reports
  // on them correctly.
  return { app: { ...app, layout }, open }
}

test('on phones, a panel opens over the others without delay, but a panel that is already open closes before it reopens', () => {
  const { app, open } = setUpPhone()
  app.panels.open('goals')
  openPanelExclusive(app, { panel: 'plans' })
  vi.advanceTimersByTime(0)
  expect(open()).toEqual(['plans'])

  // `plans` can't slide in over itself, so it closes first and reopens after 320 ms, even on a
  // phone.
  openPanelExclusive(app, { panel: 'plans' })
  vi.advanceTimersByTime(319)
  expect(open()).toEqual([])
  vi.advanceTimersByTime(1)
  expect(open()).toEqual(['plans'])
})

test('opening two panels in quick succession only opens the second one', () => {
  const { app, open } = setUp()
  openPanelExclusive(app, { panel: 'daily_tasks' })
  vi.advanceTimersByTime(200)
  openPanelExclusive(app, { panel: 'plans' })
  vi.runAllTimers()
  expect(open()).toEqual(['plans'])
})

test('on phones, going to a conversation cancels a panel that is about to open over it', () => {
  const { app, open } = setUpPhone()
  app.panels.open('plans')
  // `plans` is now closed and waits to reopen. Going to the conversation must cancel that and also
  // reset `isOpening`.
  openPanelExclusive(app, { panel: 'plans' })
  showChatAndNavigate(app, () => {})
  vi.runAllTimers()
  expect(open()).toEqual([])
  expect(app.panels.getState().plans?.isOpening).toBe(false)
})

test('closePanelsAndNavigate doesn’t call its callback if the user switches to another conversation while the panels are closing', () => {
  const { app } = setUp()
  const chat = { visitCount: 1 }
  const show = vi.fn()
  // Both calls share the `chat` object, so changing `visitCount` looks like a switch to another
  // conversation during the wait.
  const leave = () =>
    closePanelsAndNavigate({ ...app, chat: { ...app.chat, getState: () => chat } } as App, show)
  leave()
  chat.visitCount = 2
  vi.runAllTimers()
  expect(show).not.toHaveBeenCalled()
  // This attempt starts and ends with `visitCount` 2, so the callback runs.
  leave()
  vi.runAllTimers()
  expect(show).toHaveBeenCalledOnce()
})

test('opening a panel cancels a pending attempt to open the same panel with another target', () => {
  const { app } = setUp()
  openPanelExclusive(app, { panel: 'plans', target: { focusPlanId: 7 } })
  app.panels.open('plans', { focusPlanId: 8 })
  vi.runAllTimers()
  // An `openCount` of 1 shows that the pending attempt with plan 7 didn't open the panel a second
  // time.
  expect(app.panels.getState().plans).toMatchObject({ target: { focusPlanId: 8 }, openCount: 1 })
})
