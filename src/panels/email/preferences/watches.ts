import { flag, idAsIs, list, maybe, number, record, text, type Read } from '../../../lib/read.ts'
import { addressesIn } from '../../../lib/text.ts'
import { parseServiceTime } from '../../../lib/time.ts'
import type { WatchIdentity } from './preferences.ts'

const readOptions = record({
  topic: text,
  /** The inboxes that it covers. */
  inboxes: list(text),
  all_accounts: flag,
  expires_at: text,
})

const readTarget = record({
  target_type: text,
  target_value: text,
  metadata: record({ watch_options: maybe(readOptions) }),
})
export type WatchTarget = Pick<Read<typeof readTarget>, 'target_type' | 'target_value'>

export const WATCH_SWITCHES = [
  { name: 'immediate_alert_enabled', label: 'Immediate Assistant Alert' },
  { name: 'force_top_priority', label: 'Force top priority' },
  { name: 'bell_alert_enabled', label: 'Normal bell alert' },
  { name: 'email_alert_enabled', label: 'Normal alert email' },
  { name: 'assistant_bell_alert_enabled', label: 'Away-mode bell alert' },
  { name: 'assistant_email_alert_enabled', label: 'Away-mode alert email' },
] as const

/** A topic, a person or both that the user wants to be told of. */
export const readWatch = record({
  id: idAsIs,
  display_name: text,
  /** "manual", or the kind of record that the person is. */
  source_type: text,
  source_reference_id: maybe(idAsIs),
  email_enabled: flag,
  phone_enabled: flag,
  immediate_alert_enabled: flag,
  force_top_priority: flag,
  bell_alert_enabled: flag,
  email_alert_enabled: flag,
  assistant_bell_alert_enabled: flag,
  assistant_email_alert_enabled: flag,
  targets: list(readTarget),
  version: (version: unknown) => version ?? null,
  match_count: number,
  last_matched_at: text,
})
export type PriorityWatch = Read<typeof readWatch>

type WatchFacts = Omit<
  PriorityWatch,
  'id' | 'version' | 'targets' | 'match_count' | 'last_matched_at'
>

export interface WatchDraft extends WatchFacts {
  id?: PriorityWatch['id']
  version?: unknown
  targets: readonly WatchTarget[]
  /** One more that is typed, and counts without having been added. */
  next_type: string
  next_value: string
  topic: string
  /** ISO 8601 in UTC; empty for no end. */
  expires_at: string
  /** The address of one inbox. */
  account_reference: string
  all_accounts: boolean
}

export const NEW_WATCH: WatchDraft = {
  display_name: '',
  source_type: 'manual',
  source_reference_id: null,
  email_enabled: true,
  phone_enabled: false,
  force_top_priority: true,
  immediate_alert_enabled: false,
  bell_alert_enabled: true,
  email_alert_enabled: false,
  assistant_bell_alert_enabled: true,
  assistant_email_alert_enabled: false,
  targets: [],
  next_type: 'exact_email',
  next_value: '',
  topic: '',
  expires_at: '',
  account_reference: '',
  all_accounts: false,
}

export const optionsOf = ({ targets }: Pick<PriorityWatch, 'targets'>) =>
  targets.find(({ metadata }) => metadata.watch_options)?.metadata.watch_options ?? readOptions({})

/** What the editor starts from. */
export function draftOf(watch: PriorityWatch): WatchDraft {
  const { match_count: _, last_matched_at: __, ...facts } = watch
  const { topic, expires_at, inboxes, all_accounts } = optionsOf(watch)
  return {
    ...facts,
    targets: watch.targets
      .filter(({ target_type }) => target_type !== 'topic')
      .map(({ target_type, target_value }) => ({ target_type, target_value })),
    next_type: NEW_WATCH.next_type,
    next_value: '',
    topic,
    expires_at,
    account_reference: inboxes.length === 1 ? (inboxes[0] ?? '') : '',
    all_accounts,
  }
}

/** All that are named, also what is still in its field. */
export const targetsOf = ({
  targets,
  next_type,
  next_value,
}: WatchDraft): readonly WatchTarget[] => [
  ...targets,
  ...valuesIn(next_value.trim(), next_type).map((target_value) => ({
    target_type: next_type,
    target_value,
  })),
]

/** Mail programs copy "Dana Whitfield <dana@whitfield.example>", of which a type means its part. */
function valuesIn(typed: string, type: string): readonly string[] {
  const parts = PARTS[type]?.(typed) ?? []
  return parts.length > 0 || !typed ? parts : [typed]
}

const PARTS: Partial<Record<string, (copied: string) => readonly string[]>> = {
  exact_email: addressesIn,
  domain: (copied) => [
    ...new Set(addressesIn(copied).map((address) => address.replace(/^.*@/, ''))),
  ],
  signature_name: (copied) => copied.match(/[^\s<>,;"][^<>]*?(?="?\s*<[^\s<>]+@)/g) ?? [],
}

export type WatchBody = ReturnType<typeof bodyOf>

/**
 * What the service gets. Of the inboxes it hears only when they were chosen: an emptied field keeps
 * those of a stored watch.
 */
export function bodyOf(draft: WatchDraft, saved: WatchDraft) {
  const { topic, expires_at, account_reference: inbox, all_accounts, ...rest } = draft
  const { next_type: _, next_value: __, ...facts } = rest
  const isMoved = all_accounts !== saved.all_accounts
  const isNamed = inbox.trim() !== '' && inbox !== saved.account_reference
  const selection_changed = isMoved || isNamed
  const hasChoice = draft.email_enabled && (!draft.id || selection_changed)
  const options = {
    topic,
    expires_at: expires_at || null,
    ...(hasChoice && { account_reference: inbox.trim() || null, all_accounts }),
  }
  return {
    ...facts,
    ...options,
    targets: targetsOf(draft),
    ...(draft.id && { selection_changed }),
    watch_options: options,
  }
}

/** Whether there is something to look out for, and somewhere to look. */
export const canSaveWatch = (draft: WatchDraft) =>
  draft.display_name.trim() !== '' &&
  (targetsOf(draft).length > 0 || draft.topic.trim() !== '') &&
  (draft.email_enabled || draft.phone_enabled)

/** The draft with somebody of the contacts or the team in it. */
export function withIdentity(draft: WatchDraft, identity: WatchIdentity): Partial<WatchDraft> {
  const { display_name, source_type, source_reference_id } = identity
  const isWholeName = display_name.trim().split(/\s+/).length > 1
  const targets = [
    ...draft.targets,
    { target_type: source_type, target_value: String(source_reference_id) },
    ...(isWholeName ? [{ target_type: 'signature_name', target_value: display_name }] : []),
  ]
  const keyOf = ({ target_type, target_value }: WatchTarget) => `${target_type} ${target_value}`
  const firsts = new Map<string, WatchTarget>()
  for (const target of targets) if (!firsts.has(keyOf(target))) firsts.set(keyOf(target), target)
  return { display_name, source_type, source_reference_id, targets: [...firsts.values()] }
}

/** "Until", or "Expired" from that very moment on. */
export function expiryOf(time: string, now: number) {
  const end = parseServiceTime(time)?.getTime()
  return end && (end <= now ? 'Expired' : 'Until')
}
