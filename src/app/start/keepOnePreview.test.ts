import { expect, test } from 'vitest'
import type { PanelId } from '../../lib/panels.ts'
import type { App } from '../state/app.ts'
import { createTestApp } from '../state/testApp.ts'
import { keepOnePreview } from './keepOnePreview.ts'

/** A minimal chat store that only contains the code beside the conversation. */
function createCodeView() {
  let splitView: object | null = null
  const listeners = new Set<() => void>()
  const show = (content: object | null) => {
    splitView = content
    for (const listener of listeners) listener()
  }
  return {
    show,
    getState: () => ({ splitView }),
    closeSplitView: () => show(null),
    subscribe(listener: () => void) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
  }
}

function setUp() {
  const { app, panels } = createTestApp()
  const chat = createCodeView()
  keepOnePreview({ ...app, chat } as unknown as App)
  return { panels, chat, isOpen: (id: PanelId) => panels.getState()[id]?.isOpen }
}

test('a file preview stays open beside the calendar, but closes when a panel opens that needs its space', () => {
  const { panels, isOpen } = setUp()
  panels.open('file_preview')
  panels.open('calendar')
  panels.open('slack_workspace')
  expect(isOpen('file_preview')).toBe(true)
  panels.open('budget')
  expect(isOpen('file_preview')).toBe(false)
  expect(isOpen('calendar')).toBe(true)
})

test('opening code from an answer closes the file preview, and opening a file closes the code', () => {
  const { panels, chat, isOpen } = setUp()
  panels.open('file_preview')
  chat.show({ code: 'first' })
  expect(isOpen('file_preview')).toBe(false)
  panels.open('file_preview')
  expect(isOpen('file_preview')).toBe(true)
  expect(chat.getState().splitView).toBeNull()
})
