import { announce } from '../../../lib/events.ts'
import { createClient } from '../../../lib/http.ts'
import { createOnce } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import type { PriorityWatch, WatchBody } from './watches.ts'

/** Those that are on or off. */
export type PreferenceSwitch =
  | 'mark_read_on_triage'
  | 'immediate_assistant_alerts'
  | 'emergency_assistant_alerts'
  | 'priority_bell_enabled'
  | 'priority_email_alert_enabled'
  | 'assistant_priority_bell_enabled'
  | 'assistant_priority_email_enabled'
  | 'assistant_phone_priority_bell_enabled'
  | 'assistant_phone_priority_email_enabled'

export type PreferenceSettings = { [Name in PreferenceSwitch]?: boolean } & {
  version: unknown
  triage_scope: string
}

/** What the default mailbox allows. */
export interface PreferenceCapabilities {
  provider?: string | null
  connected?: boolean
  can_change_read_state?: boolean
  read_state_reason?: string
  triage_scope_options?: readonly { value: string; label: string; description?: string }[]
  triage_scope_normalization_notice?: string | null
}

export interface SenderRule {
  id: number
  /** An address, or a domain. */
  sender_pattern: string
  match_type: 'exact' | 'domain'
  action: 'always_show' | 'always_skip' | 'ai_decide'
  label?: string | null
  version: unknown
  hit_count: number
}

export interface EmailPreferencesRecord {
  preferences: PreferenceSettings
  capabilities: PreferenceCapabilities
  priority_watches: readonly PriorityWatch[]
  sender_rules: readonly SenderRule[]
  phone_watch?: { available: boolean; message?: string } | null
}

export type ListStatus = 'active' | 'archived'

const request = createClient({
  base: '/api/email-preferences',
  errors: ['message'],
  fallback: 'Could not load email preferences.',
})

export async function loadPreferences(
  status: ListStatus,
  search: string,
  signal: AbortSignal,
): Promise<EmailPreferencesRecord> {
  const answer = await request<Partial<EmailPreferencesRecord>>('', {
    query: { status, search: search.trim() || null },
    signal,
    accept: ({ preferences }) => Boolean(preferences),
  })
  return {
    preferences: { version: null, triage_scope: '', ...answer.preferences },
    capabilities: answer.capabilities ?? {},
    priority_watches: answer.priority_watches ?? [],
    sender_rules: answer.sender_rules ?? [],
    phone_watch: answer.phone_watch ?? null,
  }
}

/** One choice at a time, over the version that it was made on. */
export async function savePreference(changes: Partial<PreferenceSettings>, version: unknown) {
  const answer = await request<Pick<EmailPreferencesRecord, 'preferences' | 'capabilities'>>('', {
    method: 'PATCH',
    json: { ...changes, version },
    accept: ({ preferences }) => Boolean(preferences),
    fallback: 'Could not save preference.',
  })
  announce('quorvin:email-preferences-updated')
  return answer
}

type Kind = 'sender-rules' | 'priority-watches'

const KIND_WORDS: Record<Kind, string> = {
  'sender-rules': 'sender rule',
  'priority-watches': 'priority watch',
}

const once = createOnce(request)

/** Adds it, or changes the one that it is. */
const save = (kind: Kind, entry: { id?: number }) =>
  once(entry.id ? path`/${kind}/${entry.id}` : `/${kind}`, {
    method: entry.id ? 'PATCH' : 'POST',
    json: entry,
    fallback: `Could not save ${KIND_WORDS[kind]}.`,
  })

export type SenderRuleDraft = Pick<SenderRule, 'sender_pattern' | 'match_type' | 'action'> & {
  label: string
  id?: number
  version?: unknown
}

export const saveSenderRule = (draft: SenderRuleDraft) => save('sender-rules', draft)
export const savePriorityWatch = (body: WatchBody) => save('priority-watches', body)

/** Nothing is deleted: what is archived can come back. */
export async function moveEntry(
  kind: Kind,
  { id, version }: { id: number; version: unknown },
  verb: 'archive' | 'restore',
): Promise<void> {
  await request(path`/${kind}/${id}/${verb}`, {
    method: 'POST',
    json: { version },
    fallback: `Could not ${verb} ${KIND_WORDS[kind]}.`,
  })
}

/** Somebody from the contacts or the team, as a watch needs them. */
export interface WatchIdentity {
  display_name: string
  email?: string | null
  phone?: string | null
  company?: string | null
  source_type: string
  source_reference_id: number | string
}

export async function findIdentities(words: string, signal: AbortSignal) {
  const { results } = await request<{ results?: WatchIdentity[] }>('/identity-search', {
    query: { q: words },
    signal,
  })
  return results ?? []
}
