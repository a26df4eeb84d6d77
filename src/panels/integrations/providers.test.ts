/*
 * Checks the decisions about connecting and disconnecting services and the evaluation of PayPal
 * permissions. These functions only compute values from their arguments and fixed tables, so the
 * tests need neither a server nor mocks.
 */
import { expect, test } from 'vitest'
import { readIntegration } from './catalogue.ts'
import { summarizePayPalPermissionCheck } from './payPalPermissions.ts'
import { getDisconnectRequest, getConnectionMethod } from './providers.ts'

/**
 * `readIntegration` turns the few fields of a test case into a full record. The key, name and
 * category come last, so a test case can't override them.
 */
const getMethod = (key: string, integration: object = {}) =>
  getConnectionMethod({ ...readIntegration(integration), key, name: 'It', category: 'crm' })

// The expected objects list only the properties that matter for a case. Trello opens its dialog
// even with OAuth configured, because it has no sign-in page. With the status "error", Square's
// label becomes "Reconnect" but Mailchimp's doesn't, and Google Drive at the user level ignores
// the status.
test.each<[key: string, integration: object, expected: object]>([
  ['jobber', { oauth_configured: true }, { path: '/integrations/jobber/connect' }],
  ['jobber', {}, { label: 'OAuth not configured', message: expect.stringContaining('JOBBER') }],
  ['microsoft_teams', {}, { label: 'Microsoft connection unavailable', isQuiet: true }],
  ['hubspot', { oauth_configured: true }, { label: 'Connect HubSpot' }],
  ['hubspot', {}, { label: 'Connect with token', isQuiet: true, opensDialog: true }],
  ['trello', { oauth_configured: true }, { label: 'Connect Trello', opensDialog: true }],
  ['square', { connection_status: 'error' }, { label: 'Reconnect', opensDialog: true }],
  ['mailchimp', { connection_status: 'error' }, { label: 'Connect', opensDialog: true }],
  ['upwork', { oauth_configured: true }, { path: '/auth/upwork' }],
  ['gmail', { connect_level: 'user' }, { label: 'Set up Gmail (IMAP)' }],
  [
    'google_drive',
    { connect_level: 'user', connection_status: 'error' },
    { label: 'Connect', path: '/settings/integrations/google-drive/connect' },
  ],
  ['fax', {}, { label: 'Configure', message: 'Configuration coming soon for It' }],
])(
  'the connect button of the service %s with the data %o has the right label and opens the right page or dialog',
  (key, integration, expected) => {
    expect(getMethod(key, integration)).toMatchObject(expected)
  },
)

// Google Calendar has no path of its own, so it covers the default: a GET request with hyphens in
// the path. The others have a fixed path and use POST.
test.each([
  ['google_calendar', 'GET', '/settings/integrations/google-calendar/disconnect'],
  ['microsoft_teams', 'POST', '/integrations/microsoft-teams/disconnect'],
  ['zoho', 'POST', '/integrations/zoho/disconnect'],
  ['paymo', 'POST', '/api/paymo/disconnect'],
])('disconnecting %s sends a %s request to its own URL', (key, method, path) => {
  expect(getDisconnectRequest(key)).toEqual({ method, path })
})

test('PayPal permissions are confirmed if the data that requires them could be read', () => {
  // Every result is "partial", so the success below also shows that partial reads are enough.
  const createResults = (provider: string, ...intents: string[]) =>
    intents.map((intent) => ({ provider, intent, status: 'partial' }))
  const invoicing = ['finance.invoice.overdue.list', 'finance.invoice.due_soon.list']
  const search = ['finance.payment.search', 'finance.failed_payments.list']
  expect(
    summarizePayPalPermissionCheck(createResults('paypal', ...invoicing, ...search)).kind,
  ).toBe('success')
  expect(summarizePayPalPermissionCheck(createResults('paypal', ...invoicing)).text).toMatch(
    /^Transaction Search did/,
  )
  // All four intents are present here, but for Square, so neither PayPal permission may be
  // confirmed.
  expect(
    summarizePayPalPermissionCheck(createResults('square', ...invoicing, ...search)).text,
  ).toMatch(/^Invoicing and Transaction Search did/)
})
