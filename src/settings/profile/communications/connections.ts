import { createHttpClient, getDefaultErrorMessageOptions } from '../../../lib/http.ts'
import { flag, list, optional, number, type Read, object, text, textId } from '../../../lib/read.ts'
import {
  createIdempotentClient,
  createRetryIdStore,
  getRequestIdHeader,
} from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'

/** A connected email or calendar account. */
const readConnection = object({
  uuid: textId,
  /** Provider of the account: "gmail", "outlook", "imap", or one that this app doesn't know. */
  provider: text,
  provider_label: text,
  /** Name that the user has given the account. */
  label: text,
  email_address: text,
  /** With any status other than "active", the account has to be reconnected. */
  status: text,
  capabilities: list(text),
  is_default_email: flag,
  is_default_calendar: flag,
  /**
   * "connection" if the user added the account in their profile. Other accounts are usually shared
   * within the company and managed in Integrations. Use `isUserAddedConnection` to check this,
   * because IMAP accounts are always the user's own.
   */
  credential_source: text,
  default_calendar_id: text,
  default_calendar_name: text,
})

export type ProviderConnection = Read<typeof readConnection>

/** Which inbox is used for briefings and which one is scanned for receipts. */
const readAutomation = object({
  briefing_connection_uuid: optional(text),
  receipt_scan_enabled: flag,
  receipt_connection_uuid: optional(text),
  /**
   * Version of these settings. It is sent back on save, so that the service can detect changes by
   * others.
   */
  version: (value: unknown) => value ?? null,
  briefing_source_available: flag,
  receipt_source_available: flag,
})

export type AutomationInboxPreferences = Read<typeof readAutomation>

const readConnections = object({
  connections: list(readConnection),
  imap_limit: optional(number),
  manual_imap_connections_count: number,
  automation_preferences: optional(readAutomation),
})

const readCalendar = object({ id: textId, name: text, provider_default: flag })

export type ConnectionCalendar = Read<typeof readCalendar>

export type ConnectionChange =
  | { label: string }
  | { calendar_id: string; calendar_name: string; make_default_calendar: false }
  | { make_default_email: true }

export const isConnectionActive = ({ status }: ProviderConnection) => status === 'active'
export const hasConnectionCapability = (
  { capabilities }: ProviderConnection,
  capability: 'email' | 'calendar',
) => capabilities.includes(capability)
/**
 * Returns whether the user added the account themselves. Other accounts are shared within the
 * company.
 */
export const isUserAddedConnection = ({ credential_source, provider }: ProviderConnection) =>
  credential_source === 'connection' || provider === 'imap'

/**
 * Returns the account's name and email address, for example "Office — office@brightwater.example".
 */
export const getConnectionLabelWithEmail = ({
  label,
  email_address,
  provider_label,
}: ProviderConnection) => `${label} — ${email_address || provider_label}`

const DISCONNECT_FAILED = 'I could not verify that disconnect, so the account remains available.'

const clientOptions = {
  base: '/api/profile/provider-connections',
  errorMessageSources: ['message'],
  fallbackMessage: DISCONNECT_FAILED,
} as const
const request = createHttpClient(clientOptions)
/**
 * Returns whether a request has succeeded. Only `success: true` means success, because the service
 * can also report a failure with a successful status code.
 */
const isSuccessfulResponse = ({ success }: Record<string, unknown>) => success === true
const requestVerified = createHttpClient({ ...clientOptions, isSuccess: isSuccessfulResponse })
const requestShared = createHttpClient({
  errorMessageSources: ['message', 'error'],
  fallbackMessage: DISCONNECT_FAILED,
  sendsXhrHeader: true,
  isSuccess: isSuccessfulResponse,
})

const LIST_FAILED = 'Could not load connected email and calendar accounts.'

export const loadProviderConnections = (signal?: AbortSignal) =>
  request('', {
    signal,
    read: readConnections,
    errorMessageSources: ['error'],
    ...getDefaultErrorMessageOptions(LIST_FAILED),
  })

export async function loadConnectionCalendars({ uuid, label }: ProviderConnection) {
  const { calendars } = await request(path`/${uuid}/calendars`, {
    read: object({ calendars: list(readCalendar) }),
    errorMessageSources: ['error'],
    ...getDefaultErrorMessageOptions(`Could not load ${label}'s calendars.`),
  })
  return calendars
}

const readMessage = object({ message: text })
const once = createIdempotentClient(request)
const onceVerified = createIdempotentClient(requestVerified)
const retryIds = createRetryIdStore()

/** Saves the name or the default settings of an account. Resolves to a success message. */
export async function saveConnectionPreference(
  { uuid }: ProviderConnection,
  change: ConnectionChange,
): Promise<string> {
  const body = { connection_uuid: uuid, ...change }
  const { message } = await once.update('/preferences', {
    subject: uuid,
    read: readMessage,
    json: body,
    formatId: (id) => `profile-provider-${id}`,
    fallbackMessage: 'I could not save that account preference.',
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
  const { message } = await onceVerified.update('/automation-preferences', {
    read: readMessage,
    json: { ...body, version },
    identity: body,
    formatId: (id) => `profile-email-automation-${id}`,
    fallbackMessage: 'I could not verify those automation inbox settings.',
  })
  return message || 'Automation inboxes saved.'
}

export async function disconnectProfileConnection({
  uuid,
  label,
}: ProviderConnection): Promise<string> {
  const { message } = await retryIds.send(`disconnect ${uuid}`, null, (id) => {
    const client_request_id = `profile-provider-disconnect-${id}`
    return requestVerified(path`/${uuid}/disconnect`, {
      read: readMessage,
      method: 'POST',
      // Send the id in the body and in a header, because the service looks for it in both places.
      json: { client_request_id },
      headers: getRequestIdHeader(client_request_id),
    })
  })
  return message || `${label} is disconnected.`
}

/** How to disconnect the shared account of each provider, and what else this removes. */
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

export const canDisconnectAccount = (connection: ProviderConnection) =>
  isUserAddedConnection(connection) || connection.provider in SHARED

export async function disconnectSharedProvider({
  provider,
  provider_label: name,
}: ProviderConnection): Promise<string> {
  const { message } = await requestShared(SHARED[provider]?.path ?? '', {
    isWrite: true,
    read: readMessage,
  })
  return message || `${name} is disconnected.`
}

export function getDisconnectConfirmationText(connection: ProviderConnection): string {
  const { label, email_address: address, provider } = connection
  const consequence = isUserAddedConnection(connection)
    ? 'Quorvin will remove its saved access and update your remaining defaults.'
    : SHARED[provider]?.consequence
  return `Disconnect ${label}${address ? ` (${address})` : ''}? ${consequence}`
}

/**
 * Returns the URL for signing in to an account again, or null if the provider has no sign-in page.
 */
export function getReconnectUrl({ provider, uuid, label }: ProviderConnection): string | null {
  const name = encodeURIComponent(label)
  if (provider === 'gmail')
    return `/settings/integrations/google-calendar/connect?add_account=1&reconnect_connection=${encodeURIComponent(uuid)}&label=${name}`
  if (provider === 'outlook')
    return `/settings/integrations/outlook-email/connect?add_account=1&label=${name}`
  return null
}
