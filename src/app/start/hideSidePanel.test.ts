/*
 * Tests that the workbench makes room for a panel and returns later, using a real layout store and
 * a minimal chat store. Fake timers stand in for the delay before reopening.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createStore } from 'zustand/vanilla'
import type { ChatState } from '../../chat/index.ts'
import { createStorageWithMemoryFallback } from '../../lib/storage.ts'
import type { App } from '../state/app.ts'
import { createLayoutStore } from '../state/layout.ts'
import { createTestApp } from '../state/testApp.ts'
import { hideSidePanel } from './hideSidePanel.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

type SidePanel = ChatState['sidePanel']

/**
 * Uses a window that has enough room for the workbench beside the conversation, but not for a panel
 * as well.
 */
function setUp() {
  const { app, panels } = createTestApp()
  const layout = createLayoutStore(
    () => ({ width: 1200, height: 900, isTablet: false }),
    createStorageWithMemoryFallback(() => undefined),
  )
  // `visitCount` stays 0, so the tests remain within one visit, which reopening requires.
  const store = createStore(() => ({
    splitView: null,
    visitCount: 0,
    sidePanel: 'workbench' as SidePanel,
  }))
  // Writes to the store like a user's choice would, so the step under test is notified of its own
  // changes, too.
  const chat = { ...store, showSidePanel: (sidePanel: SidePanel) => store.setState({ sidePanel }) }
  hideSidePanel({ ...app, layout, chat } as unknown as App)
  return { panels, chat, getSidePanel: () => store.getState().sidePanel }
}

test('the workbench closes when a panel opens, and reopens when the panel has closed', () => {
  const { panels, getSidePanel: beside } = setUp()
  panels.open('goals')
  expect(beside()).toBeNull()
  panels.close('goals')
  // There is room again, but reopening waits for a timer in case another panel follows.
  expect(beside()).toBeNull()
  vi.runAllTimers()
  expect(beside()).toBe('workbench')
})

test('closing a panel doesn’t reopen the workbench if the user has closed the workbench in the meantime', () => {
  const { panels, chat, getSidePanel: beside } = setUp()
  panels.open('goals')
  panels.close('goals')
  // Opening the workbench by hand makes the step forget the one it closed. When the timer then
  // fires, there is nothing left to reopen.
  chat.showSidePanel('workbench')
  chat.showSidePanel(null)
  vi.runAllTimers()
  expect(beside()).toBeNull()
})
