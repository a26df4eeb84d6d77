import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createStore } from 'zustand/vanilla'
import type { ChatState } from '../../chat/index.ts'
import { createStorage } from '../../lib/storage.ts'
import type { App } from '../state/app.ts'
import { createLayout } from '../state/layout.ts'
import { createTestApp } from '../state/testApp.ts'
import { hideSidePanel } from './hideSidePanel.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

type SidePanel = ChatState['sidePanel']

/** A window in which the workbench fits beside the conversation, but not beside a panel as well. */
function setUp() {
  const { app, panels } = createTestApp()
  const layout = createLayout(
    () => ({ width: 1200, height: 900, isTablet: false }),
    createStorage(() => undefined),
  )
  const store = createStore(() => ({
    splitView: null,
    visit: 0,
    sidePanel: 'workbench' as SidePanel,
  }))
  const chat = { ...store, showSidePanel: (sidePanel: SidePanel) => store.setState({ sidePanel }) }
  hideSidePanel({ ...app, layout, chat } as unknown as App)
  return { panels, chat, beside: () => store.getState().sidePanel }
}

test('the workbench gives way to a panel, and is back once that has left', () => {
  const { panels, beside } = setUp()
  panels.open('goals')
  expect(beside()).toBeNull()
  panels.close('goals')
  expect(beside()).toBeNull()
  vi.runAllTimers()
  expect(beside()).toBe('workbench')
})

test('whoever opens and closes it while the panel leaves doesn’t get it back', () => {
  const { panels, chat, beside } = setUp()
  panels.open('goals')
  panels.close('goals')
  chat.showSidePanel('workbench')
  chat.showSidePanel(null)
  vi.runAllTimers()
  expect(beside()).toBeNull()
})
