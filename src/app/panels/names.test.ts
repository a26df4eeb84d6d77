import { afterEach, expect, test, vi } from 'vitest'
import type { PanelNames } from '../../kit/panels/index.ts'
import type { Role } from '../../lib/session.ts'
import { createTestApp, createEmptyPanel } from '../state/testApp.ts'
import type { App } from '../state/app.ts'
import { DASHBOARD_NAMES } from './dashboardNames.ts'
import { getDashboardLinkHandler } from './getDashboardLinkHandler.ts'
import { getLinkOpener } from './getLinkOpener.ts'
import { createPanelHost } from './panelHost.ts'
import { PANELS } from './registry.ts'
import { ASSISTANT_NAMES } from './assistantNames.ts'
import { getPanelsFromUrl } from './panelsFromUrl.ts'
import { providerSignIn } from '../../lib/providerSignIn.ts'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test.each<[string, number | undefined, string | undefined, string[]]>([
  ['plans', 5, undefined, ['plans']],
  ['marketIntelSearch', undefined, 'roofs', ['market_intelligence']],
  ['marketIntelSearch', undefined, '', []],
  ['contactView', undefined, undefined, []],
  ['userProfile', 3, undefined, ['user_edit']],
  ['companyDocument', 3, '1', ['company_edit']],
  ['companyDocument', 3, 'ours', []],
  ['toString', 3, undefined, []],
])('the dashboard’s link %s with id %s and text "%s" opens %s', (name, id, extra, panels) => {
  vi.useFakeTimers()
  const { app, open } = createTestApp()
  const go = getDashboardLinkHandler(app, name, id, extra)
  expect(go !== undefined).toBe(panels.length > 0)
  go?.()
  vi.runAllTimers()
  expect(open()).toEqual(panels)
})

test('a panel that needs a target, such as a design, doesn’t open without one', () => {
  vi.useFakeTimers()
  const { app, open } = createTestApp([
    createEmptyPanel('creatives', { requiredTargetKey: 'selection' }),
  ])
  const host = createPanelHost(app)
  host.open('creatives')
  vi.runAllTimers()
  expect(open()).toEqual([])
  host.open('creatives', { selection: { projectId: 1, kind: 'design', id: 2 } })
  vi.runAllTimers()
  expect(open()).toEqual(['creatives'])
})

test('the dashboard’s link to messages opens the messages menu after all panels have closed', () => {
  vi.useFakeTimers()
  vi.stubGlobal('window', new EventTarget())
  const listener = vi.fn()
  window.addEventListener('quorvin:open-messages', listener)
  const { app, panels, open } = createTestApp()
  panels.open('plans')
  getDashboardLinkHandler(app, 'messages')?.()
  expect(open()).toEqual([])
  expect(listener).not.toHaveBeenCalled()
  vi.runAllTimers()
  expect(listener).toHaveBeenCalledOnce()
})

test.each<[string, Role, object[]]>([
  [
    'openDailyTasks=1&openCompany=my',
    'admin',
    [{ panel: 'company_view', target: { companyId: 'my' } }, { panel: 'daily_tasks' }],
  ],
  ['openDailyTasks=yes', 'admin', []],
  ['openCompany=my', 'client', [{ panel: 'company_view', target: { companyId: 'my' } }]],
  ['editRoutine=12abc', 'admin', [{ panel: 'routine_edit', target: { subagentId: 12 } }]],
  ['openContact=7', 'client', []],
  ['openContact=7', 'staff', [{ panel: 'contact_view', target: { contactId: 7 } }]],
  ['mi_job_id=12abc', 'admin', []],
  [
    'mi_job_id=3&mi_area_id=4',
    'admin',
    [{ panel: 'market_intelligence', target: { initialLaunch: { kind: 'area', id: 4 } } }],
  ],
  [
    'openMarketIntel=1&mi_job_id=3',
    'admin',
    [{ panel: 'market_intelligence', target: { initialLaunch: { kind: 'job', id: 3 } } }],
  ],
])('panels to open for the address %s and the role %s', (address, role, openings) => {
  const { app } = createTestApp()
  app.account.setState({ role })
  expect(getPanelsFromUrl(app, new URLSearchParams(address))).toEqual(openings)
})

test.each([
  ['openIntegrations=1&integration_warning=Sign in again', 'warning', 'Sign in again'],
  ['openProfile=1&integration_error=Call 555', 'error', 'Call 555'],
])(
  'the message in the address %s is displayed only after a sign-in that was started in this tab',
  (address, kind, text) => {
    const { app } = createTestApp()
    const notice = () => getPanelsFromUrl(app, new URLSearchParams(address))[0]?.target
    expect(notice()).toMatchObject({ initialStatus: { kind: 'warning' } })
    expect(JSON.stringify(notice())).not.toContain(text)
    providerSignIn.begin()
    expect(notice()).toMatchObject({ initialStatus: { kind, text } })
    providerSignIn.end()
  },
)

test('no two panels are opened by the same name, and names that open a panel without a target are defined in its `panel.ts`', () => {
  const { app } = createTestApp()
  const namesBy = (by: keyof PanelNames) => PANELS.flatMap(({ names }) => names?.[by] ?? [])
  for (const name of namesBy('address'))
    expect(getPanelsFromUrl(app, new URLSearchParams({ [name]: '1' })), name).toHaveLength(1)

  const tables = { assistant: ASSISTANT_NAMES, dashboard: DASHBOARD_NAMES }
  for (const [by, table] of Object.entries(tables)) {
    const names = namesBy(by as keyof PanelNames)
    expect(names).toEqual([...new Set(names)])
    const plain = Object.entries(table).flatMap(([name, place]) =>
      'panel' in place && !('target' in place) && PANELS.some(({ id }) => id === place.panel)
        ? name
        : [],
    )
    expect([...plain, ...names.filter((name) => name in table)], 'move it to `called`').toEqual([])
  }
})

const SERVICE = 'https://qv.example'

test.each<[string, string[]]>([
  ['/v2/chat?openMyFiles=1', ['files']],
  [`${SERVICE}/?openHelp=1`, ['help']],
  ['?review=5', ['document_review']],
  ['/v2/chat?tutorials=1', ['tutorials']],
])('the address %s opens %j without a reload', (address, panels) => {
  vi.useFakeTimers()
  const page = { href: `${SERVICE}/v2/chat`, assign: vi.fn() }
  vi.stubGlobal('location', page)
  const { app, open } = createTestApp()
  getLinkOpener(app, address)?.()
  vi.runAllTimers()
  expect(open()).toEqual(panels)
  expect(page.assign).not.toHaveBeenCalled()
})

test('links to other pages open them, using the native bridge in the phone app, and links with unsafe or unknown addresses can’t be opened', () => {
  const page = { href: `${SERVICE}/v2/chat`, assign: vi.fn() }
  vi.stubGlobal('location', page)
  const { app } = createTestApp()
  for (const address of ['/settings/integrations/mail', 'https://elsewhere.example/a'])
    getLinkOpener(app, address)?.()
  expect(page.assign.mock.calls).toEqual([
    [`${SERVICE}/settings/integrations/mail`],
    ['https://elsewhere.example/a'],
  ])
  for (const address of ['java\tscript:alert(1)', '', 'mailto:a@b.example', '?openBarn=1', '?a=1'])
    expect(getLinkOpener(app, address)).toBeUndefined()

  const bridge = { native: true, navigate: vi.fn(), assetUrl: (path: string) => SERVICE + path }
  vi.stubGlobal('window', { QuorvinMobile: bridge })
  page.href = 'https://localhost/'
  getLinkOpener(app, '/admin/users')?.()
  expect(bridge.navigate).toHaveBeenCalledWith(`${SERVICE}/admin/users`)
})

test('messages from the Creatives studio are added to their conversation, which then waits for results that are still queued', () => {
  const chat = { receive: vi.fn(), trackResult: vi.fn() }
  const host = createPanelHost({ ...createTestApp().app, chat } as unknown as App)
  const event = { thread_id: 7, message_id: 31, operation_uuid: 'a', response: 'Your film begins.' }
  host.deliverMessage({ ...event, status: 'queued' })
  host.deliverMessage({ ...event, message_id: 32, response: 'It is ready.', status: 'succeeded' })
  host.deliverMessage({ ...event, message_id: 0 })
  host.deliverMessage({ ...event, response: ' ' })
  expect(chat.receive.mock.calls).toMatchObject([
    [7, [{ id: 31, role: 'assistant', message: 'Your film begins.' }]],
    [7, [{ id: 32, message: 'It is ready.' }]],
  ])
  expect(chat.trackResult.mock.calls).toMatchObject([['media', { message_id: 31 }]])
})
