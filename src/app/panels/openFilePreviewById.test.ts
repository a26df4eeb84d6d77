/*
 * Looks up files by id against a stubbed `fetch` and checks both the returned boolean and the
 * panels that end up open. `settle` runs the pending timers first, since a preview opens with a
 * delay.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { App } from '../state/app.ts'
import { createTestApp } from '../state/testApp.ts'
import { openFilePreviewById } from './openFilePreviewById.ts'
import { openPanelExclusive } from './openPanelExclusive.ts'

beforeEach(() => {
  vi.useFakeTimers()
  // Each request gets this same reply, so file 5 exists and file 6 doesn't.
  const files = { 5: { name: 'roof.pdf', type: 'application/pdf', size: 100 } }
  vi.stubGlobal('fetch', async () => Response.json({ files }))
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

function setUp() {
  const { app, panels, open } = createTestApp()
  const place = { visitCount: 1 }
  const whole = { ...app, chat: { getState: () => place } } as unknown as App
  const finishTransitions = () => {
    vi.runAllTimers()
    return open()
  }
  return { app: whole, panels, place, settle: finishTransitions }
}

test('opening a file preview by id returns false if the file no longer exists', async () => {
  const { app, panels, settle } = setUp()
  expect(await openFilePreviewById(app, 6)).toBe(false)
  expect(settle()).toEqual([])
  expect(await openFilePreviewById(app, 5)).toBe(true)
  expect(settle()).toEqual(['file_preview'])
  expect(panels.getState().file_preview?.target).toMatchObject({
    file: { id: 5, name: 'roof.pdf' },
  })
})

test('a file preview doesn’t open if the user navigates elsewhere while the file is being looked up', async () => {
  const { app, place, settle } = setUp()
  // Not awaited, so that the user can navigate while the lookup is still running.
  const toPanel = openFilePreviewById(app, 5)
  openPanelExclusive(app, { panel: 'plans' })
  expect(await toPanel).toBe(true)
  expect(settle()).toEqual(['plans'])

  const toConversation = openFilePreviewById(app, 6)
  place.visitCount++
  // File 6 doesn't exist, but the result is true: whether the user is still here is checked before
  // whether the file was found.
  expect(await toConversation).toBe(true)
  expect(settle()).toEqual(['plans'])
})
