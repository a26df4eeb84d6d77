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

/** How a service is connected, tested and disconnected. */
interface Provider {
  /** Whether the connection to this service can be tested. */
  hasTest?: true
  /**
   * Path of the request that disconnects the service. By default, it's derived from the key of the
   * service.
   */
  disconnectPath?: string
  /**
   * Page on which the user grants access. It's available if our service is registered with the
   * provider.
   */
  signIn?: { label: string; path: string }
  /** Explains why users can't sign in if our service isn't registered with the provider. */
  unregisteredNote?: string
  /** Label of the button that shows this note. Defaults to "OAuth not configured". */
  unregisteredLabel?: string
  /** Form for entering a key or token, if the service can be connected with one. */
  form?: ConnectionForm
  /** Whether the button that opens the form is less prominent than those of other services. */
  isFormButtonQuiet?: true
  /**
   * Label of the connect button if it opens a dialog: either `form`, or the dialog that is shown
   * before the sign-in.
   */
  dialogButtonLabel?: string
}

/**
 * What the connect button does: opens a page, opens a dialog, or explains why the service can't be
 * connected yet.
 */
export type ConnectionMethod = { label: string; isQuiet?: true } & (
  | { path: string }
  | { opensDialog: true }
  | { message: string }
)

const TESTABLE: Provider = { hasTest: true }

const buildProviderWithDisconnect = (key: string): Provider => ({
  disconnectPath: `/integrations/${key}/disconnect`,
})

const createSignInProvider = (key: string, name: string): Provider => ({
  ...buildProviderWithDisconnect(key),
  signIn: { label: `Connect ${name}`, path: `/integrations/${key}/connect` },
})

const PROVIDERS: Readonly<Record<string, Provider>> = {
  gmail: TESTABLE,
  outlook_email: TESTABLE,
  outlook_calendar: TESTABLE,
  google_calendar: TESTABLE,
  google_drive: TESTABLE,
  onedrive: TESTABLE,
  slack: TESTABLE,
  zoho: buildProviderWithDisconnect('zoho'),
  quickbooks: {
    ...TESTABLE,
    ...buildProviderWithDisconnect('quickbooks'),
    dialogButtonLabel: 'Connect',
  },
  square: { ...TESTABLE, ...buildProviderWithDisconnect('square'), dialogButtonLabel: 'Connect' },
  stripe: { ...TESTABLE, ...buildProviderWithDisconnect('stripe'), dialogButtonLabel: 'Connect' },
  paypal: { ...TESTABLE, ...buildProviderWithDisconnect('paypal'), dialogButtonLabel: 'Connect' },
  jira: {
    ...TESTABLE,
    ...buildProviderWithDisconnect('jira'),
    form: JIRA,
    dialogButtonLabel: 'Connect',
  },
  mailchimp: {
    ...TESTABLE,
    ...buildProviderWithDisconnect('mailchimp'),
    form: MAILCHIMP,
    dialogButtonLabel: 'Connect',
  },
  jobnimbus: {
    ...TESTABLE,
    ...buildProviderWithDisconnect('jobnimbus'),
    form: JOBNIMBUS,
    dialogButtonLabel: 'Connect',
  },
  opendental: {
    ...TESTABLE,
    ...buildProviderWithDisconnect('opendental'),
    form: OPEN_DENTAL,
    dialogButtonLabel: 'Connect Open Dental',
  },
  trello: {
    ...TESTABLE,
    ...buildProviderWithDisconnect('trello'),
    form: TRELLO,
    dialogButtonLabel: 'Connect Trello',
  },
  confluence: {
    ...TESTABLE,
    ...buildProviderWithDisconnect('confluence'),
    form: CONFLUENCE,
    dialogButtonLabel: 'Connect Confluence',
  },
  paymo: {
    disconnectPath: '/api/paymo/disconnect',
    form: PAYMO,
    dialogButtonLabel: 'Connect Paymo',
  },
  hubspot: {
    ...TESTABLE,
    ...createSignInProvider('hubspot', 'HubSpot'),
    form: HUBSPOT,
    isFormButtonQuiet: true,
  },
  asana: { ...TESTABLE, ...createSignInProvider('asana', 'Asana'), form: ASANA },
  monday: { ...TESTABLE, ...createSignInProvider('monday', 'monday.com'), form: MONDAY },
  dropbox: { ...TESTABLE, ...createSignInProvider('dropbox', 'Dropbox'), form: DROPBOX },
  microsoft_teams: {
    ...TESTABLE,
    ...createSignInProvider('microsoft-teams', 'Teams'),
    unregisteredLabel: 'Microsoft connection unavailable',
    unregisteredNote:
      'Microsoft Teams uses the same Quorvin Microsoft application as Outlook. The shared Microsoft OAuth application is not available on this server; contact the Quorvin platform administrator.',
  },
  jobber: {
    ...TESTABLE,
    ...createSignInProvider('jobber', 'Jobber'),
    unregisteredNote:
      'Jobber OAuth is not configured yet. Add JOBBER_CLIENT_ID, JOBBER_CLIENT_SECRET, and JOBBER_REDIRECT_URI.',
  },
  procore: {
    ...TESTABLE,
    ...createSignInProvider('procore', 'Procore'),
    unregisteredNote:
      'Procore OAuth is not configured yet. Add PROCORE_SANDBOX_CLIENT_ID, PROCORE_SANDBOX_CLIENT_SECRET, and PROCORE_SANDBOX_REDIRECT_URI for sandbox, or PROCORE_CLIENT_ID, PROCORE_CLIENT_SECRET, and PROCORE_REDIRECT_URI for production.',
  },
  clio: {
    ...TESTABLE,
    ...createSignInProvider('clio', 'Clio'),
    unregisteredNote:
      'Clio OAuth is not configured yet. Add CLIO_CLIENT_ID, CLIO_CLIENT_SECRET, CLIO_REDIRECT_URI, and optionally CLIO_DEFAULT_REGION.',
  },
  harvest: {
    ...createSignInProvider('harvest', 'Harvest'),
    unregisteredNote:
      'Harvest OAuth is not configured yet. Add HARVEST_CLIENT_ID, HARVEST_CLIENT_SECRET, and HARVEST_REDIRECT_URI.',
  },
  upwork: {
    disconnectPath: '/auth/upwork/disconnect',
    signIn: { label: 'Connect Upwork', path: '/auth/upwork' },
    unregisteredNote:
      'Upwork OAuth is not configured yet. Add UPWORK_CLIENT_ID, UPWORK_CLIENT_SECRET, and UPWORK_REDIRECT_URI.',
  },
}

const getProviderConfig = (providerKey: string): Provider => PROVIDERS[providerKey] ?? {}

export const canTestConnection = (providerKey: string) =>
  getProviderConfig(providerKey).hasTest === true
export const getConnectionForm = (providerKey: string) => getProviderConfig(providerKey).form

/**
 * Returns the URL path of a request for an integration. Paths contain hyphens instead of
 * underscores: "google-calendar" for the key `google_calendar`.
 */
export const getIntegrationRequestPath = (key: string, action: string) =>
  `/settings/integrations/${encodeURIComponent(key.replaceAll('_', '-'))}/${action}`

export const getDisconnectRequest = (
  providerKey: string,
): { method: 'GET' | 'POST'; path: string } => {
  const { disconnectPath } = getProviderConfig(providerKey)
  return disconnectPath
    ? { method: 'POST', path: disconnectPath }
    : { method: 'GET', path: getIntegrationRequestPath(providerKey, 'disconnect') }
}

export function getConnectionMethod(integration: Integration): ConnectionMethod {
  const { key, name, connect_level: level, oauth_configured: isRegistered } = integration
  if (level === 'user')
    return (
      USER_METHODS[key] ?? { label: 'Connect', path: getIntegrationRequestPath(key, 'connect') }
    )
  const provider = getProviderConfig(key)
  const { signIn, form, dialogButtonLabel, unregisteredNote } = provider
  if (signIn && isRegistered) return signIn
  if (dialogButtonLabel)
    return {
      label: needsReconnecting(integration) ? 'Reconnect' : dialogButtonLabel,
      opensDialog: true,
    }
  if (form)
    return {
      label: 'Connect with token',
      opensDialog: true,
      ...(provider.isFormButtonQuiet && QUIET),
    }
  if (unregisteredNote)
    return {
      label: provider.unregisteredLabel ?? 'OAuth not configured',
      message: unregisteredNote,
      ...QUIET,
    }
  return { label: 'Configure', message: `Configuration coming soon for ${name}`, ...QUIET }
}

const QUIET = { isQuiet: true } as const

const USER_METHODS: Record<string, ConnectionMethod> = {
  gmail: { label: 'Set up Gmail (IMAP)', path: '/settings/integrations/gmail/imap?add_account=1' },
  outlook_email: {
    label: 'Connect Microsoft',
    path: '/settings/integrations/outlook-email/connect',
  },
}

const needsReconnecting = ({ key, connection_status: status }: Integration) =>
  (key === 'quickbooks' || key === 'square') && status === 'error'
