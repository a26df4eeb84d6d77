import { afterEach, expect, test, vi } from 'vitest'
import type { Role } from '../../lib/session.ts'
import { createTestApp } from '../state/testApp.ts'
import { openPanelByName } from './openPanelByName.ts'
import { START_ADDRESSES } from './startAddresses.ts'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test.each<[string, number | undefined, string | undefined, string[]]>([
  ['companyDocument', 5, '12', ['company_edit']],
  ['companyDocument', 5, 'twelve', []],
  ['companyDocument', 5, '0', []],
  ['marketIntelSearch', undefined, '', []],
  ['userProfile', 3, undefined, ['user_edit']],
  ['toString', 3, undefined, []],
])('the dashboard’s %s on %s and "%s" opens %s', (name, id, extra, panels) => {
  vi.useFakeTimers()
  const { app, open } = createTestApp()
  openPanelByName(app, name, id, extra)
  vi.runAllTimers()
  expect(open()).toEqual(panels)
})

test('messages open at the bell, when the panels have left', () => {
  vi.useFakeTimers()
  vi.stubGlobal('window', new EventTarget())
  const heard = vi.fn()
  window.addEventListener('quorvin:open-messages', heard)
  const { app, panels, open } = createTestApp()
  panels.open('plans')
  openPanelByName(app, 'messages')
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
