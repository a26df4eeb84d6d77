/*
 * Moves between related panels on a fake clock and checks which panel is open at each moment.
 * `panels.open` and `panels.close` set up a situation directly on the store, while the hosts go
 * through `nestedPanels.ts`, where a move closes one panel and schedules the next. Tests therefore
 * advance the timers before they look at the result, or deliberately look earlier to see the state
 * in between.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { PanelHost } from '../../kit/panels/index.ts'
import { createTestApp } from '../state/testApp.ts'
import { getFrontPanelWidthKey } from './getFrontPanelWidthKey.ts'
import { showChatAndNavigate } from './showChatAndNavigate.ts'
import { openPanelExclusive } from './openPanelExclusive.ts'
import { createHostForPanel, createPanelHost } from './panelHost.ts'
import { findBackLink } from './backLinks.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * `on(id)` creates a new host at each call and remembers the panel's `openCount` at that moment.
 * Call it after the panel has opened, because a host from before a reopening does nothing.
 */
function setUp() {
  const { app, panels, open } = createTestApp()
  const host: PanelHost = createPanelHost(app)
  const getHostOf = (id: Parameters<typeof panels.open>[0]) => createHostForPanel(app, host, id)
  return { app, panels, open, host, on: getHostOf }
}

test('back links lead from a record’s editor to the record, and from there to the list', () => {
  const { panels, open, on } = setUp()
  panels.open('companies')
  on('companies').openRelated('company_view', { companyId: 7, backTo: 'list' })
  expect(open()).toEqual([])
  // `company_view` opens 320 ms after `companies` starts to close, so nothing is open in between.
  vi.advanceTimersByTime(320)
  expect(open()).toEqual(['company_view'])

  on('company_view').openRelated('company_edit', { companyId: 7, backTo: 'view' })
  vi.runAllTimers()
  expect(findBackLink(panels, 'company_edit')?.label).toBe('Back to Company')
  on('company_edit').goBack()
  vi.runAllTimers()
  expect(open()).toEqual(['company_view'])
  // `goBackFromPanel` merges the panel's last target with that of the back link. This keeps
  // `backTo: 'list'`, without which the next `goBack` would only close the record.
  expect(panels.getState().company_view?.target).toEqual({ companyId: 7, backTo: 'list' })

  on('company_view').goBack()
  vi.runAllTimers()
  expect(open()).toEqual(['companies'])
  expect(panels.getNavigationCount()).toBe(0)
})

test('a panel stays mounted as long as a back link leads to it, and the layout uses the width of the next panel before that panel opens', () => {
  const { app, panels, on, host } = setUp()
  const getKeptPanels = () =>
    panels.registered.filter(({ id }) => panels.getState()[id]?.isKeptForBack)
  const names = () => getKeptPanels().map(({ id }) => id)
  panels.open('contacts')
  on('contacts').openRelated('contact_view', { contactId: 3, backTo: 'list' })
  // No timer has run yet, so `contact_view` is still closed, but the pending navigation already
  // determines the width.
  expect(getFrontPanelWidthKey(panels.getState(), false)).toBe('contact_view')
  vi.runAllTimers()
  on('contact_view').openRelated('contact_edit', { contactId: 3, backTo: 'view' })
  vi.runAllTimers()
  // Sorting makes the check independent of the order in which the panels are registered.
  expect(names().toSorted()).toEqual(['contact_view', 'contacts'])

  // Opening and closing a file preview beside the panel doesn't unmount the kept panels.
  panels.open('file_preview')
  host.close('file_preview')
  expect(names()).toHaveLength(2)
  on('contact_edit').goBack()
  vi.runAllTimers()
  // `contact_view` is open again and no longer counts as kept. `contacts` still does, since the
  // back link of `contact_view` leads to it.
  expect(names()).toEqual(['contacts'])
  openPanelExclusive(app, { panel: 'plans' })
  expect(names()).toEqual([])
  expect(getFrontPanelWidthKey(panels.getState(), false)).toBe('plans')
})

test('closing a panel or opening another one cancels pending navigation to a related panel', () => {
  const { app, panels, open, on, host } = setUp()
  const leave = () => {
    panels.open('contacts')
    on('contacts').openRelated('contact_view', { contactId: 3, backTo: 'list' })
  }
  leave()
  // `contacts` is already closed here, and `contact_view` is pending. `closePanelOrGoBack` has to
  // cancel the navigation before it checks whether the panel is open, or `contact_view` would
  // still appear.
  host.close('contacts')
  vi.runAllTimers()
  expect(open()).toEqual([])

  leave()
  openPanelExclusive(app, { panel: 'plans' })
  vi.runAllTimers()
  expect(open()).toEqual(['plans'])
})

test('the editor of a new record stays open for a moment after saving, then leads back to the list', () => {
  const { panels, open, on } = setUp()
  panels.open('project_edit', { projectId: 'new', backTo: 'list' })
  on('project_edit').goBack('soon')
  // The editor closes at 600 ms and the list opens 320 ms later, at 920 ms.
  vi.advanceTimersByTime(599)
  expect(open()).toEqual(['project_edit'])
  vi.advanceTimersByTime(1)
  expect(open()).toEqual([])
  vi.advanceTimersByTime(320)
  expect(open()).toEqual(['projects'])

  panels.close('projects')
  // With `backTo: null` there is no panel to return to, so the delayed `goBack` only closes the
  // editor.
  panels.open('project_edit', { projectId: 'new', backTo: null })
  on('project_edit').goBack('soon')
  vi.runAllTimers()
  expect(open()).toEqual([])
})

test('going to a conversation right after saving a new record cancels the return to the list', () => {
  const { app, panels, open, on } = setUp()
  panels.open('project_edit', { projectId: 'new', backTo: 'list' })
  // An expanded panel hides the conversation, so going to the chat closes this one too.
  app.layout.toggleExpanded('project_edit')
  on('project_edit').goBack('soon')
  const go = vi.fn()
  showChatAndNavigate(app, go)
  expect(go).toHaveBeenCalledOnce()
  vi.runAllTimers()
  expect(open()).toEqual([])
})

test('opening another record right after saving a new one cancels the return to the list', () => {
  const { panels, open, on } = setUp()
  panels.open('project_edit', { projectId: 'new', backTo: 'list' })
  on('project_edit').goBack('soon')
  // Half of the 600 ms have passed. If the return were still pending, it would close project 5 at
  // 600 ms and open the list.
  vi.advanceTimersByTime(300)
  panels.open('project_edit', { projectId: 5, backTo: 'list' })
  vi.runAllTimers()
  expect(open()).toEqual(['project_edit'])
})

test('after a panel was closed and reopened, late actions of the closed panel don’t affect the reopened one', () => {
  const { panels, open, on } = setUp()
  panels.open('contact_edit', { contactId: 'new', backTo: 'list' })
  // `first` belongs to the first opening of `contact_edit`. The panel's `openCount` has changed by
  // the time it is used again below, so its four late calls have no effect.
  const first = on('contact_edit')
  first.goBack()
  vi.runAllTimers()
  on('contacts').openRelated('contact_edit', { contactId: 'new', backTo: 'list' })
  vi.runAllTimers()
  first.goBack('soon')
  first.close('contact_edit')
  first.openRelated('contact_view', { contactId: 5 })
  first.changeTarget({ contactId: 5 })
  vi.runAllTimers()
  expect(open()).toEqual(['contact_edit'])
  expect(panels.getState().contact_edit?.target).toEqual({ contactId: 'new', backTo: 'list' })
})

test('closing a website conversation leads back to its list, and routine panels replace each other without delay', () => {
  const { panels, open, on, host } = setUp()
  panels.open('website_conversation', { conversationId: 4, backTo: 'list' })
  host.close('website_conversation')
  vi.runAllTimers()
  expect(open()).toEqual(['website_conversations'])
  panels.open('website_conversation', { conversationId: 4, backTo: null })
  // The list is still open from the first half of the test. It is closed here so that the final
  // check shows whether closing the conversation opened it again.
  panels.close('website_conversations')
  host.close('website_conversation')
  vi.runAllTimers()
  expect(open()).toEqual([])

  panels.open('routines', { activeTab: 'results' })
  on('routines').openRelated('routine_edit', { subagentId: 2, backTo: 'list' })
  // The delay after leaving `routines` is 0, so advancing by 0 ms is enough to open the next
  // panel.
  vi.advanceTimersByTime(0)
  expect(open()).toEqual(['routine_edit'])
})

test('opening a user from the User Manager counts as navigation, so the assistant no longer opens panels for earlier messages', () => {
  const { panels, on } = setUp()
  panels.open('users')
  on('users').openRelated('user_edit', { userId: 5, backTo: 'manager' })
  // The count goes up as soon as the navigation is requested, before a timer runs.
  expect(panels.getNavigationCount()).toBe(1)
})

test('the back link of a project names the list that the user came from', () => {
  const { panels } = setUp()
  panels.open('projects', { mode: 'mine' })
  panels.open('project_view', { backTo: 'list' })
  const label = findBackLink(panels, 'project_view')?.label
  // The label is a function here, because it depends on the mode of `projects`. If it were a plain
  // string, the expression would be false and the test would fail.
  expect(typeof label === 'function' && label(panels.getState())).toBe('Back to My Projects')
})
