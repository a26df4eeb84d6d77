import type { Integration } from './catalogue.ts'
import {
  ASANA,
  CONFLUENCE,
  DROPBOX,
  HUBSPOT,
  JIRA,
  JOBNIMBUS,
  MAILCHIMP,
  MONDAY,
  OPEN_DENTAL,
  PAYMO,
  TRELLO,
  type ConnectionForm,
} from './connect/forms.tsx'

/** Facts about a service that are the same for every user. */
interface Provider {
  /** Whether the connection can be tested. */
  hasTest?: true
  /** Address for disconnecting. By default, it's below the address of the settings. */
  disconnect?: string
  /**
   * Page on which the user grants access. It's available if our service is registered with the
   * provider.
   */
  signIn?: { label: string; path: string }
  /** Explains why signing in isn't possible without that registration. */
  unregistered?: string
  /** Fields for services that have no sign-in. */
  form?: ConnectionForm
  /** Label of the button that opens the form, or the dialog before the sign-in. */
  opens?: string
}

/** How a service is connected: on a page, in a dialog, or not yet. */
export type ConnectionMethod = { label: string; isQuiet?: true } & (
  | { path: string }
  | { opensDialog: true }
  | { says: string }
)

const tested: Provider = { hasTest: true }

const disconnects = (key: string): Provider => ({ disconnect: `/integrations/${key}/disconnect` })

const signsIn = (key: string, name: string): Provider => ({
  ...disconnects(key),
  signIn: { label: `Connect ${name}`, path: `/integrations/${key}/connect` },
})

const PROVIDERS: Readonly<Record<string, Provider>> = {
  gmail: tested,
  outlook_email: tested,
  outlook_calendar: tested,
  google_calendar: tested,
  google_drive: tested,
  onedrive: tested,
  slack: tested,
  zoho: disconnects('zoho'),
  quickbooks: { ...tested, ...disconnects('quickbooks'), opens: 'Connect' },
  square: { ...tested, ...disconnects('square'), opens: 'Connect' },
  stripe: { ...tested, ...disconnects('stripe'), opens: 'Connect' },
  paypal: { ...tested, ...disconnects('paypal'), opens: 'Connect' },
  jira: { ...tested, ...disconnects('jira'), form: JIRA, opens: 'Connect' },
  mailchimp: { ...tested, ...disconnects('mailchimp'), form: MAILCHIMP, opens: 'Connect' },
  jobnimbus: { ...tested, ...disconnects('jobnimbus'), form: JOBNIMBUS, opens: 'Connect' },
  opendental: {
    ...tested,
    ...disconnects('opendental'),
    form: OPEN_DENTAL,
    opens: 'Connect Open Dental',
  },
  trello: { ...tested, ...disconnects('trello'), form: TRELLO, opens: 'Connect Trello' },
  confluence: {
    ...tested,
    ...disconnects('confluence'),
    form: CONFLUENCE,
    opens: 'Connect Confluence',
  },
  paymo: { disconnect: '/api/paymo/disconnect', form: PAYMO, opens: 'Connect Paymo' },
  hubspot: { ...tested, ...signsIn('hubspot', 'HubSpot'), form: HUBSPOT },
  asana: { ...tested, ...signsIn('asana', 'Asana'), form: ASANA },
  monday: { ...tested, ...signsIn('monday', 'monday.com'), form: MONDAY },
  dropbox: { ...tested, ...signsIn('dropbox', 'Dropbox'), form: DROPBOX },
  microsoft_teams: {
    ...tested,
    ...signsIn('microsoft-teams', 'Teams'),
    unregistered:
      'Microsoft Teams uses the same Quorvin Microsoft application as Outlook. The shared Microsoft OAuth application is not available on this server; contact the Quorvin platform administrator.',
  },
  jobber: {
    ...tested,
    ...signsIn('jobber', 'Jobber'),
    unregistered:
      'Jobber OAuth is not configured yet. Add JOBBER_CLIENT_ID, JOBBER_CLIENT_SECRET, and JOBBER_REDIRECT_URI.',
  },
  procore: {
    ...tested,
    ...signsIn('procore', 'Procore'),
    unregistered:
      'Procore OAuth is not configured yet. Add PROCORE_SANDBOX_CLIENT_ID, PROCORE_SANDBOX_CLIENT_SECRET, and PROCORE_SANDBOX_REDIRECT_URI for sandbox, or PROCORE_CLIENT_ID, PROCORE_CLIENT_SECRET, and PROCORE_REDIRECT_URI for production.',
  },
  clio: {
    ...tested,
    ...signsIn('clio', 'Clio'),
    unregistered:
      'Clio OAuth is not configured yet. Add CLIO_CLIENT_ID, CLIO_CLIENT_SECRET, CLIO_REDIRECT_URI, and optionally CLIO_DEFAULT_REGION.',
  },
  harvest: {
    ...signsIn('harvest', 'Harvest'),
    unregistered:
      'Harvest OAuth is not configured yet. Add HARVEST_CLIENT_ID, HARVEST_CLIENT_SECRET, and HARVEST_REDIRECT_URI.',
  },
  upwork: {
    disconnect: '/auth/upwork/disconnect',
    signIn: { label: 'Connect Upwork', path: '/auth/upwork' },
    unregistered:
      'Upwork OAuth is not configured yet. Add UPWORK_CLIENT_ID, UPWORK_CLIENT_SECRET, and UPWORK_REDIRECT_URI.',
  },
}

const providerOf = (key: string): Provider => PROVIDERS[key] ?? {}

export const hasTest = (key: string) => providerOf(key).hasTest === true
export const formOf = (key: string) => providerOf(key).form

/** Addresses contain "google-calendar" for the key `google_calendar`. */
export const settingsPath = (key: string, what: string) =>
  `/settings/integrations/${encodeURIComponent(key.replaceAll('_', '-'))}/${what}`

export const disconnectionOf = (key: string): { method: 'GET' | 'POST'; path: string } => {
  const { disconnect } = providerOf(key)
  return disconnect
    ? { method: 'POST', path: disconnect }
    : { method: 'GET', path: settingsPath(key, 'disconnect') }
}

export function connectionMethod(integration: Integration): ConnectionMethod {
  const { key, name, connect_level: level, oauth_configured: isRegistered } = integration
  if (level === 'user')
    return OWN_METHODS[key] ?? { label: 'Connect', path: settingsPath(key, 'connect') }
  const { signIn, unregistered, form, opens } = providerOf(key)
  if (signIn && isRegistered) return signIn
  if (opens) return { label: isBroken(integration) ? 'Reconnect' : opens, opensDialog: true }
  if (form)
    return { label: 'Connect with token', opensDialog: true, ...(key === 'hubspot' && QUIET) }
  if (unregistered)
    return {
      label:
        key === 'microsoft_teams' ? 'Microsoft connection unavailable' : 'OAuth not configured',
      says: unregistered,
      ...QUIET,
    }
  return { label: 'Configure', says: `Configuration coming soon for ${name}`, ...QUIET }
}

const QUIET = { isQuiet: true } as const

const OWN_METHODS: Record<string, ConnectionMethod> = {
  gmail: { label: 'Set up Gmail (IMAP)', path: '/settings/integrations/gmail/imap?add_account=1' },
  outlook_email: {
    label: 'Connect Microsoft',
    path: '/settings/integrations/outlook-email/connect',
  },
}

const isBroken = ({ key, connection_status: status }: Integration) =>
  (key === 'quickbooks' || key === 'square') && status === 'error'
