import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createPanelTabRequestDispatcher } from './tabRequests.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const always = () => true

test('a panel that mounts in time opens the tab that was requested last, and only once', async () => {
  const tabs = createPanelTabRequestDispatcher()
  const opened: string[] = []
  tabs.request('goals', 'active', always)
  tabs.request('goals', 'paused', always)
  await vi.advanceTimersByTimeAsync(400)
  const stop = tabs.registerHandler('goals', (tab) => opened.push(`first ${tab}`))
  await vi.advanceTimersByTimeAsync(0)
  tabs.registerHandler('goals', (tab) => opened.push(`second ${tab}`))
  stop()
  tabs.request('goals', 'all', always)
  await vi.advanceTimersByTimeAsync(0)
  expect(opened).toEqual(['first paused', 'second all'])
})

test.each<[why: string, isStillCurrent: () => boolean, waitMs: number]>([
  ['five seconds have passed', always, 5001],
  ['the user has navigated elsewhere', () => false, 100],
])('a request to open a tab is dropped when %s', async (_why, isStillCurrent, waitMs) => {
  const tabs = createPanelTabRequestDispatcher()
  const open = vi.fn()
  tabs.request('goals', 'paused', isStillCurrent)
  await vi.advanceTimersByTimeAsync(waitMs)
  tabs.registerHandler('goals', open)
  await vi.advanceTimersByTimeAsync(0)
  expect(open).not.toHaveBeenCalled()
})
