import { createClient, saying } from '../../../lib/http.ts'
import { createOnce, createRetryIds, idInHead } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'

/** An email or calendar account that somebody has connected. */
export interface ProviderConnection {
  uuid: string
  /** "gmail", "outlook", "imap", or one that this app doesn't know. */
  provider: string
  provider_label: string
  /** What the user calls it. */
  label: string
  email_address?: string | null
  /** Anything but "active" has to be connected again. */
  status: string
  capabilities: readonly string[]
  is_default_email: boolean
  is_default_calendar: boolean
  /** "connection" where it was added in a profile; others are shared, and managed in Integrations. */
  credential_source: string
  default_calendar_id?: string | null
  default_calendar_name?: string | null
}

export interface ProviderConnectionsReply {
  connections: readonly ProviderConnection[]
  imap_limit: number
  manual_imap_connections_count: number
  automation_preferences: AutomationInboxPreferences | null
}

/** Which inbox each unattended work reads. */
export interface AutomationInboxPreferences {
  briefing_connection_uuid: string | null
  receipt_scan_enabled: boolean
  receipt_connection_uuid: string | null
  version: unknown
  briefing_source_available: boolean
  receipt_source_available: boolean
}

export interface ConnectionCalendar {
  id: string
  name: string
  provider_default: boolean
}

export type ConnectionChange =
  | { label: string }
  | { calendar_id: string; calendar_name: string; make_default_calendar: false }
  | { make_default_email: true }

export const isActive = ({ status }: ProviderConnection) => status === 'active'
export const canDo = ({ capabilities }: ProviderConnection, what: 'email' | 'calendar') =>
  capabilities.includes(what)
/** It was added in a profile, rather than shared by the company. */
export const isOwn = ({ credential_source, provider }: ProviderConnection) =>
  credential_source === 'connection' || provider === 'imap'

/** "Office — office@brightwater.example" */
export const addressedLabel = ({ label, email_address, provider_label }: ProviderConnection) =>
  `${label} — ${email_address || provider_label}`

const UNVERIFIED = 'I could not verify that disconnect, so the account remains available.'

const client = {
  base: '/api/profile/provider-connections',
  errors: ['message'],
  fallback: UNVERIFIED,
} as const
const request = createClient(client)
/** Only an answer that says so is a success. */
const isDone = ({ success }: Record<string, unknown>) => success === true
const verified = createClient({ ...client, accept: isDone })
const shared = createClient({
  errors: ['message', 'error'],
  fallback: UNVERIFIED,
  xhr: true,
  accept: isDone,
})

const UNLISTED = 'Could not load connected email and calendar accounts.'

export async function loadProviderConnections(
  signal?: AbortSignal,
): Promise<ProviderConnectionsReply> {
  const answer = await request<Partial<ProviderConnectionsReply>>('', {
    signal,
    errors: ['error'],
    ...saying(UNLISTED),
  })
  return {
    connections: (answer.connections ?? []).map((connection) => ({
      ...connection,
      capabilities: connection.capabilities ?? [],
    })),
    imap_limit: answer.imap_limit ?? 3,
    manual_imap_connections_count: answer.manual_imap_connections_count ?? 0,
    automation_preferences: answer.automation_preferences ?? null,
  }
}

export async function loadConnectionCalendars({
  uuid,
  label,
}: ProviderConnection): Promise<readonly ConnectionCalendar[]> {
  const { calendars } = await request<{ calendars?: ConnectionCalendar[] }>(
    path`/${uuid}/calendars`,
    { errors: ['error'], ...saying(`Could not load ${label}'s calendars.`) },
  )
  return calendars ?? []
}

const once = createOnce(request)
const onceVerified = createOnce(verified)
const ids = createRetryIds()

/** Resolves, like the other changes, to what can be said of it. */
export async function saveConnectionPreference(
  { uuid }: ProviderConnection,
  change: ConnectionChange,
): Promise<string> {
  const body = { connection_uuid: uuid, ...change }
  const { message } = await once<Answer>('/preferences', {
    json: body,
    idAs: (id) => `profile-provider-${id}`,
    fallback: 'I could not save that account preference.',
  })
  return message || 'Account preference saved.'
}

export async function saveAutomationInboxes(
  preferences: AutomationInboxPreferences,
  change: Partial<AutomationInboxPreferences>,
): Promise<string> {
  const { version, ...chosen } = { ...preferences, ...change }
  const body = {
    briefing_connection_uuid: chosen.briefing_connection_uuid,
    receipt_scan_enabled: chosen.receipt_scan_enabled,
    receipt_connection_uuid: chosen.receipt_connection_uuid,
  }
  if (!body.briefing_connection_uuid)
    throw new Error('Choose one exact inbox for briefing and Bell updates. Nothing was changed.')
  if (body.receipt_scan_enabled && !body.receipt_connection_uuid)
    throw new Error(
      'Choose one exact inbox for e-receipts, or turn e-receipt scanning off. Nothing was changed.',
    )
  const { message } = await onceVerified<Answer>('/automation-preferences', {
    json: { ...body, version },
    about: body,
    idAs: (id) => `profile-email-automation-${id}`,
    fallback: 'I could not verify those automation inbox settings.',
  })
  return message || 'Automation inboxes saved.'
}

export async function disconnectProfileConnection({
  uuid,
  label,
}: ProviderConnection): Promise<string> {
  const { message } = await ids.send(`disconnect ${uuid}`, null, (id) => {
    const client_request_id = `profile-provider-disconnect-${id}`
    return verified<Answer>(path`/${uuid}/disconnect`, {
      method: 'POST',
      // It is looked for in both places.
      json: { client_request_id },
      headers: idInHead(client_request_id),
    })
  })
  return message || `${label} is disconnected.`
}

/** What goes with the shared connection of each provider, and where it is ended. */
const SHARED: Record<string, { path: string; consequence: string }> = {
  outlook: {
    path: '/settings/integrations/outlook-email/disconnect',
    consequence:
      'This removes Outlook Email, Outlook Calendar, and OneDrive access for this Microsoft account. The separate company Microsoft Teams connection is not removed.',
  },
  gmail: {
    path: '/settings/integrations/google-calendar/disconnect',
    consequence:
      'This removes Gmail, Google Calendar, and Google Drive access for this Google account.',
  },
}

export const canDisconnect = (connection: ProviderConnection) =>
  isOwn(connection) || connection.provider in SHARED

export async function disconnectSharedProvider({
  provider,
  provider_label: name,
}: ProviderConnection): Promise<string> {
  const { message } = await shared<Answer>(SHARED[provider]?.path ?? '')
  return message || `${name} is disconnected.`
}

export function disconnectQuestion(connection: ProviderConnection): string {
  const { label, email_address: address, provider } = connection
  const consequence = isOwn(connection)
    ? 'Quorvin will remove its saved access and update your remaining defaults.'
    : SHARED[provider]?.consequence
  return `Disconnect ${label}${address ? ` (${address})` : ''}? ${consequence}`
}

interface Answer {
  success?: boolean
  message?: string
}

/** The provider's own page, where an account is signed in to again; some have none. */
export function reconnectAddress({ provider, uuid, label }: ProviderConnection): string | null {
  const name = encodeURIComponent(label)
  if (provider === 'gmail')
    return `/settings/integrations/google-calendar/connect?add_account=1&reconnect_connection=${encodeURIComponent(uuid)}&label=${name}`
  if (provider === 'outlook')
    return `/settings/integrations/outlook-email/connect?add_account=1&label=${name}`
  return null
}
