import { emitAppEvent } from '../../../lib/events.ts'
import { createHttpClient } from '../../../lib/http.ts'
import {
  flag,
  idAsIs,
  isObjectWithFields,
  list,
  optional,
  number,
  object,
  text,
  type Read,
} from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import type { WatchBody } from './watchRequestBody.ts'
import { readWatch } from './watches.ts'

/**
 * Reads the version of a record. It can have any type, and is sent back unchanged with each change.
 */
const readVersionOrNull = (value: unknown) => value ?? null

const readSettings = object({
  version: readVersionOrNull,
  triage_scope: text,
  mark_read_on_triage: flag,
  immediate_assistant_alerts: flag,
  emergency_assistant_alerts: flag,
  priority_bell_enabled: flag,
  priority_email_alert_enabled: flag,
  assistant_priority_bell_enabled: flag,
  assistant_priority_email_enabled: flag,
  assistant_phone_priority_bell_enabled: flag,
  assistant_phone_priority_email_enabled: flag,
})
export type PreferenceSettings = Read<typeof readSettings>

/** Reads what the user's default mailbox supports, such as marking emails as read. */
const readCapabilities = object({
  provider: text,
  connected: flag,
  can_change_read_state: flag,
  read_state_reason: text,
  triage_scope_options: list(object({ value: text, label: text, description: text })),
  triage_scope_normalization_notice: text,
})

const readRule = object({
  id: idAsIs,
  /** The sender to which the rule applies: an email address or a domain. */
  sender_pattern: text,
  match_type: text,
  action: text,
  label: text,
  version: readVersionOrNull,
  hit_count: number,
})
export type SenderRule = Read<typeof readRule>

const readPreferences = object({
  preferences: readSettings,
  capabilities: readCapabilities,
  priority_watches: list(readWatch),
  sender_rules: list(readRule),
  phone_watch: object({ available: flag, message: text }),
})
export type EmailPreferencesRecord = Read<typeof readPreferences>

export type ListStatus = 'active' | 'archived'

const request = createHttpClient({
  base: '/api/email-preferences',
  errorMessageSources: ['message'],
  fallbackMessage: 'Could not load email preferences.',
})

export const loadEmailPreferences = (status: ListStatus, search: string, signal: AbortSignal) =>
  request('', {
    query: { status, search: search.trim() || null },
    signal,
    isSuccess: ({ preferences }) => isObjectWithFields(preferences),
    read: readPreferences,
  })

/**
 * Saves changed email preferences. Also sends their version, so that the service detects changes
 * made elsewhere.
 */
export async function saveEmailPreference(
  changes: Partial<PreferenceSettings>,
  { version: before }: PreferenceSettings,
) {
  const answer = await request('', {
    method: 'PATCH',
    json: { ...changes, version: before },
    isSuccess: ({ preferences }) => isObjectWithFields(preferences),
    read: object({ preferences: readSettings, capabilities: optional(readCapabilities) }),
    fallbackMessage: 'Could not save preference.',
  })
  emitAppEvent('quorvin:email-preferences-updated')
  return answer
}

/** An entry is a rule for a sender, or a priority watch for a person or topic. */
export type EntryKind = 'rule' | 'watch'
type EntryId = SenderRule['id']

const ENTRY_KINDS = {
  rule: { listUrl: '/sender-rules', label: 'sender rule' },
  watch: { listUrl: '/priority-watches', label: 'priority watch' },
}

const idempotentRequest = createIdempotentClient(request)

/** Adds an entry, or changes an existing one if it has an id. */
function saveEntry(kind: EntryKind, entry: { id?: EntryId }) {
  const { listUrl, label } = ENTRY_KINDS[kind]
  const options = { json: entry, fallbackMessage: `Could not save ${label}.` }
  if (entry.id)
    return idempotentRequest.update(listUrl + path`/${entry.id}`, { method: 'PATCH', ...options })
  return idempotentRequest.create(listUrl, { method: 'POST', ...options })
}

export type SenderRuleDraft = Omit<SenderRule, 'id' | 'version' | 'hit_count'> & {
  id?: EntryId
  version?: unknown
}

export const saveSenderRule = (draft: SenderRuleDraft) => saveEntry('rule', draft)
export const savePriorityWatch = (body: WatchBody) => saveEntry('watch', body)

/** Archives or restores an entry of the email preferences. Entries are never deleted. */
export async function archiveOrRestorePreferenceEntry(
  kind: EntryKind,
  entry: { id: EntryId; version: unknown },
  verb: 'archive' | 'restore',
): Promise<void> {
  const { listUrl, label } = ENTRY_KINDS[kind]
  await request(listUrl + path`/${entry.id}/${verb}`, {
    method: 'POST',
    json: { version: entry.version },
    fallbackMessage: `Could not ${verb} ${label}.`,
  })
}

/** Reads a contact or user. The assistant can watch for emails and calls from this person. */
export const readIdentity = object({
  display_name: text,
  email: text,
  phone: text,
  company: text,
  source_type: text,
  source_reference_id: idAsIs,
})
export type WatchIdentity = Read<typeof readIdentity>

const readIdentities = optional(list(readIdentity))

const createIdentitySearch = (url: string) => async (words: string, signal: AbortSignal) => {
  const { identities, results } = await request(url, {
    query: { q: words },
    signal,
    read: object({ identities: readIdentities, results: readIdentities }),
    fallbackMessage: 'The contacts could not be searched.',
  })
  // The two searches name their lists differently.
  return identities ?? results ?? []
}

/** Searches the account's contacts and users by name or other details. */
export const findContactsAndUsers = createIdentitySearch('/identity-search')

const findSavedIdentities = createIdentitySearch('/identities')

export const findContacts: typeof findContactsAndUsers = async (words, signal) =>
  (await findSavedIdentities(words, signal)).filter(({ source_type }) => source_type === 'contact')
