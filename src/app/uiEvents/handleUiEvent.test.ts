import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createTestApp } from '../state/testApp.ts'
import { createUiEventHandler } from './handleUiEvent.ts'

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('window', new EventTarget())
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('a plan opens after the assistant has changed it, unless another panel has unsaved edits', () => {
  const { app, panels, open, type } = createTestApp()
  const handle = createUiEventHandler(app)
  const showPlan = (focus_resource_id: number) => {
    handle({ type: 'resource_changed', panels: ['plans'], open: true, focus_resource_id })
    vi.runAllTimers()
    return open()
  }
  panels.open('daily_tasks')
  const text = type('daily_tasks')
  expect(showPlan(7)).toEqual(['daily_tasks'])
  text.discard()
  expect(showPlan(8)).toEqual(['plans'])
  expect(panels.getState().plans?.target).toEqual({ focusPlanId: 8 })
})
