import { createHttpClient, getDefaultErrorMessageOptions } from '../../../lib/http.ts'
import { flag, list, optional, number, type Read, object, text, textId } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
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

/** Reads the success message of a save. */
export const readMessage = object({ message: text })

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

const request = createHttpClient({
  base: '/api/profile/provider-connections',
  errorMessageSources: ['message'],
  // Each request has its own message.
  fallbackMessage: '',
})
const idempotentRequest = createIdempotentClient(request)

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

/** Saves the name or the default settings of an account. Resolves to a success message. */
export async function saveConnectionPreference(
  { uuid }: ProviderConnection,
  change: ConnectionChange,
): Promise<string> {
  const body = { connection_uuid: uuid, ...change }
  const { message } = await idempotentRequest.update('/preferences', {
    changedItem: uuid,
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
  const { version, briefing_connection_uuid, receipt_scan_enabled, receipt_connection_uuid } = {
    ...preferences,
    ...change,
  }
  const choices = { briefing_connection_uuid, receipt_scan_enabled, receipt_connection_uuid }
  if (!briefing_connection_uuid)
    throw new Error('Choose one exact inbox for briefing and Bell updates. Nothing was changed.')
  if (receipt_scan_enabled && !receipt_connection_uuid)
    throw new Error(
      'Choose one exact inbox for e-receipts, or turn e-receipt scanning off. Nothing was changed.',
    )
  const { message } = await idempotentRequest.update('/automation-preferences', {
    read: readMessage,
    // The service can also report a failure with a successful status code.
    isSuccess: ({ success }) => success === true,
    json: { ...choices, version },
    identity: choices,
    formatId: (id) => `profile-email-automation-${id}`,
    fallbackMessage: 'I could not verify those automation inbox settings.',
  })
  return message || 'Automation inboxes saved.'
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
