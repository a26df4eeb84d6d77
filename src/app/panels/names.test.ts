import { afterEach, expect, test, vi } from 'vitest'
import type { Role } from '../../lib/session.ts'
import { createTestApp, emptyPanel } from '../state/testApp.ts'
import { findWayTo } from './findWayTo.ts'
import { createPanelHost } from './panelHost.ts'
import { START_ADDRESSES } from './startAddresses.ts'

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
])('the dashboard’s %s on %s and "%s" opens %s', (name, id, extra, panels) => {
  vi.useFakeTimers()
  const { app, open } = createTestApp()
  const go = findWayTo(app, name, id, extra)
  expect(go !== undefined).toBe(panels.length > 0)
  go?.()
  vi.runAllTimers()
  expect(open()).toEqual(panels)
})

test('nothing leads to a panel that the app lacks, nor to one without what it needs', () => {
  vi.useFakeTimers()
  const { app, open } = createTestApp([emptyPanel('creatives', { needs: 'selection' })])
  const host = createPanelHost({ ...app, chat: {}, account: {} } as typeof app)
  expect(host.wayTo('plans')).toBeUndefined()
  expect(host.offers('creatives')).toBe(false)
  host.open('creatives')
  vi.runAllTimers()
  expect(open()).toEqual([])
  host.open('creatives', { selection: { projectId: 1, kind: 'design', id: 2 } })
  vi.runAllTimers()
  expect(open()).toEqual(['creatives'])
})

test('messages open at the bell, when the panels have left', () => {
  vi.useFakeTimers()
  vi.stubGlobal('window', new EventTarget())
  const heard = vi.fn()
  window.addEventListener('quorvin:open-messages', heard)
  const { app, panels, open } = createTestApp()
  panels.open('plans')
  findWayTo(app, 'messages')?.()
  expect(open()).toEqual([])
  expect(heard).not.toHaveBeenCalled()
  vi.runAllTimers()
  expect(heard).toHaveBeenCalledOnce()
})

test.each<[string, Role, object[]]>([
  ['openDailyTasks=1&openHelp=1', 'admin', [{ panel: 'daily_tasks' }, { panel: 'help' }]],
  ['openDailyTasks=yes', 'admin', []],
  ['openCompany=my', 'client', [{ panel: 'company_view', on: { companyId: 'my' } }]],
  ['editRoutine=12abc', 'admin', [{ panel: 'routine_edit', on: { subagentId: 12 } }]],
  ['openContact=7', 'client', []],
  ['openContact=7', 'staff', [{ panel: 'contact_view', on: { contactId: 7 } }]],
  ['mi_job_id=12abc', 'admin', []],
  [
    'mi_job_id=3&mi_area_id=4',
    'admin',
    [{ panel: 'market_intelligence', on: { initialLaunch: { kind: 'area', id: 4 } } }],
  ],
  [
    'openIntegrations=1&integration_warning=Sign in again',
    'admin',
    [
      {
        panel: 'integrations',
        on: { initialStatus: { kind: 'warning', text: 'Sign in again' } },
      },
    ],
  ],
])('%s for a %s', (address, role, openings) => {
  const query = new URLSearchParams(address)
  expect(START_ADDRESSES.flatMap((read) => read(query, role) ?? [])).toEqual(openings)
})
