import { expect, test } from 'vitest'
import type { Role } from '../../lib/session.ts'
import { CLIENT_NAMES } from './clientNames.ts'
import { START_ADDRESSES } from './startAddresses.ts'

const companyDocument = (extra: string) => {
  const named = CLIENT_NAMES['companyDocument']
  return typeof named === 'function' ? named(5, extra) : named
}

test('a document opens in its company, if there is one', () => {
  expect(companyDocument('12')).toMatchObject({ panel: 'company_edit', on: { companyId: 12 } })
  expect(companyDocument('twelve')).toBeNull()
  expect(companyDocument('0')).toBeNull()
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
