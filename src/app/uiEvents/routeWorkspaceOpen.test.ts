import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { createStore } from 'zustand/vanilla'
import { tabRequests } from '../../kit/context/sharedState.ts'
import type { PanelId } from '../../lib/panels.ts'
import type { UiEvent } from '../../lib/uiEvents.ts'
import type { App } from '../state/app.ts'
import { createTestApp } from '../state/testApp.ts'
import { routeWorkspaceOpen } from './routeWorkspaceOpen.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const RUN = '0d9f2a4e-7c11-4b6a-9c1e-5a3b8f6d2e10'

function setUp() {
  const { app, panels, open, type } = createTestApp()
  const chat = { threadId: 12, visitCount: 1 }
  const linkEmailReview = vi.fn()
  const account = { creativesAvailable: true }
  const whole = {
    ...app,
    chat: { getState: () => chat, linkEmailReview },
    account: { getState: () => account },
  } as unknown as App
  const sendEvent = (event: Partial<UiEvent>) =>
    routeWorkspaceOpen(whole, {
      type: 'workspace_open',
      thread_id: '12',
      navigation_token: String(panels.getNavigationCount()),
      ...event,
    })
  const finishTransitions = () => {
    vi.runAllTimers()
    return open()
  }
  const route = (event: Partial<UiEvent>) => {
    sendEvent(event)
    return finishTransitions()
  }
  const { dialogs, menus } = app
  return {
    panels,
    type,
    dialogs,
    menus,
    chat,
    account,
    linkEmailReview,
    ask: sendEvent,
    settle: finishTransitions,
    route,
  }
}

test('the assistant can open a panel by its name, but only one per message', () => {
  const { panels, route } = setUp()
  expect(route({ panel: 'expenses' })).toEqual(['budget'])
  expect(route({ panel: 'my_company', navigation_token: '0' })).toEqual(['budget'])
  expect(route({ panel: 'my_company' })).toEqual(['company_view'])
  expect(panels.getState().company_view?.target).toMatchObject({ companyId: 'my' })
})

test.each<[string, Partial<UiEvent>]>([
  ['from another conversation', { panel: 'files', thread_id: 13 }],
  ['without a navigation token', { panel: 'files', navigation_token: '' }],
  ['with an unknown name', { panel: 'constructor' }],
])('an instruction %s opens nothing', (_why, event) => {
  expect(setUp().route(event)).toEqual([])
})

test('an email review is linked to its answer even if the user has navigated elsewhere', () => {
  const { linkEmailReview, route } = setUp()
  const event = { panel: 'email_inbox', run_uuid: RUN }
  expect(route({ ...event, chat_message_id: '31', auto_open: false })).toEqual([])
  expect(route({ ...event, navigation_token: 'old' })).toEqual([])
  expect(linkEmailReview.mock.calls).toEqual([
    [12, event.run_uuid, 31],
    [12, event.run_uuid, null],
  ])
  expect(route(event)).toEqual(['email_inbox'])
})

test('the assistant doesn’t open a panel if another one has unsaved edits, or if the user has no access to it', () => {
  const { panels, type, account, route } = setUp()
  account.creativesAvailable = false
  expect(route({ panel: 'creatives' })).toEqual([])
  panels.open('goals')
  type('goals')
  expect(route({ panel: 'files' })).toEqual(['goals'])
})

test.each<[event: Partial<UiEvent>, panel: PanelId, target: object, startsAnew: boolean]>([
  [{ panel: 'website_manager' }, 'website_manager', { initialScreen: 'pages' }, false],
  [{ panel: 'creatives', tab: 'designs' }, 'creatives', {}, false],
  [{ panel: 'projects' }, 'projects', { mode: 'mine' }, false],
  [{ panel: 'profile' }, 'profile', { initialTab: 'news' }, false],
  [{ panel: 'profile', tab: 'email' }, 'profile', { initialTab: 'news' }, true],
  [{ panel: 'email_inbox' }, 'email_inbox', { runUuid: RUN }, false],
  [{ panel: 'email_inbox', run_uuid: RUN }, 'email_inbox', {}, true],
  [{ panel: 'my_company' }, 'company_view', { companyId: 'my' }, false],
  [{ panel: 'my_company' }, 'company_view', { companyId: 5 }, true],
])(
  'the event %j, while %s is open with %j, reopens the panel: %s',
  (event, panel, target, startsAnew) => {
    const { panels, route } = setUp()
    panels.open('files')
    panels.open(panel, target)
    const before = panels.getState()[panel]
    const token = String(panels.getNavigationCount())
    route(event)
    const after = panels.getState()[panel]
    expect(after?.openCount !== before?.openCount).toBe(startsAnew)
    if (!startsAnew) expect(after).toEqual({ ...before, raiseCount: 1 })
    // A second instruction in the same answer opens nothing else.
    route({ panel: 'plans', navigation_token: token })
    expect(panels.getState().plans?.isOpen).toBe(false)
  },
)

test('the assistant can switch the tab of an open panel, unless the panel has unsaved input', () => {
  const { panels, type, route } = setUp()
  const handler = vi.fn()
  onTestFinished(tabRequests.registerHandler('system_settings', handler))
  panels.open('account_settings')
  route({ panel: 'system_settings', tab: 'brand' })
  type('account_settings')
  route({ panel: 'system_settings', tab: 'general' })
  expect(handler.mock.calls).toEqual([['brand']])
  expect(panels.getState().account_settings?.openCount).toBe(1)
})

test('the assistant can open dialogs and menus by name', () => {
  const { dialogs, menus, route } = setUp()
  route({ panel: 'report_bug', description: 'The list is empty.' })
  route({ panel: 'tour' })
  expect(dialogs.getState().open).toEqual([
    { name: 'bug_report', description: 'The list is empty.' },
    { name: 'setup_wizard' },
  ])
  route({ panel: 'models' })
  expect(menus.getState()).toMatchObject({ open: 'tools', sections: { 'right-settings': true } })
})

test('the assistant doesn’t open a panel if the user leaves the conversation while the other panels are closing', () => {
  const { chat, ask, settle } = setUp()
  ask({ panel: 'files' })
  Object.assign(chat, { threadId: 13, visitCount: 2 })
  expect(settle()).toEqual([])
})

test.each([
  ['once the answer has ended', 'first', 1],
  ['unless another message was sent in the meantime', 'second', 0],
])('the assistant opens the dashboard %s', (_when, lastQuestion, times) => {
  const { app, panels } = createTestApp()
  const startNew = vi.fn()
  const question = (id: string) => ({ id, role: 'user' })
  const store = createStore(() => ({
    threadId: 12,
    isSending: true,
    messages: [question('first')],
  }))
  routeWorkspaceOpen({ ...app, chat: { ...store, startNew } } as unknown as App, {
    type: 'workspace_open',
    thread_id: '12',
    navigation_token: String(panels.getNavigationCount()),
    panel: 'dashboard',
  })
  vi.runAllTimers()
  expect(startNew).not.toHaveBeenCalled()
  store.setState({ messages: [question(lastQuestion)] })
  store.setState({ isSending: false })
  expect(startNew).toHaveBeenCalledTimes(times)
})

test('on phones, the assistant shows a notice instead of opening Creatives, and the current panel stays open', () => {
  const screen = { width: 390, height: 844 }
  vi.stubGlobal('window', { screen, innerWidth: 390, matchMedia: () => ({ matches: true }) })
  const { panels, dialogs, route } = setUp()
  panels.open('plans')
  expect(route({ panel: 'creatives' })).toEqual(['plans'])
  expect(dialogs.getState().open).toEqual([{ name: 'creatives_notice' }])
})
