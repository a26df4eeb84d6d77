import { expect, test } from 'vitest'
import { getCrmOwnerTexts } from './crmOwnership.ts'
import { leadDisplayName, leadStageLabel, readLead, readLeadSource } from './leads.ts'

test.each([
  [{ contact_name: ' Joan Milton ', title: 'New roof' }, 'Joan Milton'],
  [{ contact_name: ' ', title: 'New roof', company: 'Milton Bakery' }, 'New roof'],
  [{ title: 'CRM Lead', company: 'Milton Bakery' }, 'Milton Bakery'],
  [{ title: 'untitled', company: '', email: 'joan@milton.example' }, 'joan@milton.example'],
  [{ phone: '(555) 010-0117' }, '(555) 010-0117'],
  [{ title: null }, 'Lead #7'],
])('the lead %j is listed as %s', (lead, name) => {
  expect(leadDisplayName(readLead({ id: 7, ...lead })!)).toBe(name)
})

test.each([
  ['quoted', 'Quoted'],
  ['site visit', 'site visit'],
  ['', 'Not set'],
])('the sales stage %j is displayed as %s', (stage, label) => {
  expect(leadStageLabel(stage)).toBe(label)
})

const dana = { state: 'assigned', name: 'Dana Reyes', role: 'Sales rep' }

test.each<[object, string[]]>([
  [
    { provider: 'hubspot', resource_type: 'contact', crm_owner: dana },
    ['HubSpot contact · Sales rep: Dana Reyes'],
  ],
  [
    { provider: 'zoho', fields: { crm_owner: { state: 'assigned' } } },
    ['Zoho CRM record · CRM owner: CRM rep (name unavailable)'],
  ],
  [
    {
      provider: 'jobnimbus',
      crm_owner: { state: 'unassigned', name: 'Dana' },
      verified_at: 'soon',
    },
    ['JobNimbus record · CRM owner: Unassigned in CRM'],
  ],
  [{ provider: 'zoho' }, ['Zoho CRM record · CRM owner: Ownership not verified']],
  [{ provider: 'quorvin_site', crm_owner: dana }, []],
])('the CRM link %j shows the owner %j', (link, lines) => {
  expect(getCrmOwnerTexts([readLeadSource(link)])).toEqual(lines)
})

test('the time of the last check of a lead’s CRM owner is read as UTC if it contains no time zone', () => {
  const checked = (verified_at: string) =>
    getCrmOwnerTexts([readLeadSource({ provider: 'zoho', verified_at })])
  expect(checked('2025-01-05 14:30:00')).toEqual(checked('2025-01-05T15:30:00+01:00'))
  expect(checked('2025-01-05 14:30:00')[0]).toContain(' · Checked Jan ')
})
