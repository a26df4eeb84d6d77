import { flag, idAsIs, list, optional, number, object, text, type Read } from '../../../lib/read.ts'
import { extractEmailAddresses } from '../../../lib/text.ts'
import { parseTimeFromService } from '../../../lib/time.ts'
import type { WatchIdentity } from './preferences.ts'

const readOptions = object({
  topic: text,
  /** Email addresses of the watched inboxes. */
  inboxes: list(text),
  all_accounts: flag,
  expires_at: text,
})

const readTarget = object({
  target_type: text,
  target_value: text,
  metadata: object({ watch_options: optional(readOptions) }),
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

/** A priority watch: a topic, a person or both about which the user wants to be alerted. */
export const readWatch = object({
  id: idAsIs,
  display_name: text,
  /** "manual", or the type of the linked record, for example "contact". */
  source_type: text,
  source_reference_id: optional(idAsIs),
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

type WatchFields = Omit<
  PriorityWatch,
  'id' | 'version' | 'targets' | 'match_count' | 'last_matched_at'
>

export interface WatchDraft extends WatchFields {
  id?: PriorityWatch['id']
  version?: unknown
  targets: readonly WatchTarget[]
  /**
   * Type and value in the fields for adding another target to the watch. This target is saved with
   * the watch, even if the user hasn't added it to the list yet.
   */
  next_type: string
  next_value: string
  topic: string
  /** Time at which the watch ends, in ISO 8601 format and UTC. Empty if it never ends. */
  expires_at: string
  /** Email address of the watched inbox. Empty if the watch isn't limited to a single inbox. */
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

export const getPriorityWatchOptions = ({ targets }: Pick<PriorityWatch, 'targets'>) =>
  targets.find(({ metadata }) => metadata.watch_options)?.metadata.watch_options ?? readOptions({})

/** Returns the initial values of the form that edits a watch. */
export function toPriorityWatchDraft(watch: PriorityWatch): WatchDraft {
  const { match_count: _, last_matched_at: __, ...facts } = watch
  const { topic, expires_at, inboxes, all_accounts } = getPriorityWatchOptions(watch)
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

/**
 * Returns all targets of a watch, including one that is still in the input fields and hasn't been
 * added to the list.
 */
export const getWatchTargetsIncludingInput = ({
  targets,
  next_type,
  next_value,
}: WatchDraft): readonly WatchTarget[] => [
  ...targets,
  ...extractWatchTargetValues(next_value.trim(), next_type).map((target_value) => ({
    target_type: next_type,
    target_value,
  })),
]

/**
 * Extracts the email addresses, domains or names from the input, depending on the type of the watch
 * target. Users often paste contacts from an email app, such as "Dana Whitfield
 * <dana@whitfield.example>".
 */
function extractWatchTargetValues(input: string, targetType: string): readonly string[] {
  const parts = TARGET_EXTRACTORS[targetType]?.(input) ?? []
  return parts.length > 0 || !input ? parts : [input]
}

const TARGET_EXTRACTORS: Partial<Record<string, (copied: string) => readonly string[]>> = {
  exact_email: extractEmailAddresses,
  domain: (copied) => [
    ...new Set(extractEmailAddresses(copied).map((address) => address.replace(/^.*@/, ''))),
  ],
  signature_name: (copied) => copied.match(/[^\s<>,;"][^<>]*?(?="?\s*<[^\s<>]+@)/g) ?? [],
}

export type WatchBody = ReturnType<typeof getPriorityWatchRequestBody>

/**
 * Returns the body of the request that saves a watch. For an existing watch, it only contains the
 * inboxes if the user has selected others. Otherwise, the service keeps the current ones.
 */
export function getPriorityWatchRequestBody(draft: WatchDraft, saved: WatchDraft) {
  const {
    topic,
    expires_at,
    account_reference: inbox,
    all_accounts,
    next_type: _nextType,
    next_value: _nextValue,
    ...otherFields
  } = draft
  const hasSelectedOtherInbox = inbox.trim() !== '' && inbox !== saved.account_reference
  const hasChangedInboxes = all_accounts !== saved.all_accounts || hasSelectedOtherInbox
  const shouldSendInboxes = draft.email_enabled && (!draft.id || hasChangedInboxes)
  const options = {
    topic,
    expires_at: expires_at || null,
    ...(shouldSendInboxes && { account_reference: inbox.trim() || null, all_accounts }),
  }
  return {
    ...otherFields,
    // The service expects the options twice: here and in `watch_options`.
    ...options,
    targets: getWatchTargetsIncludingInput(draft),
    ...(draft.id && { selection_changed: hasChangedInboxes }),
    watch_options: options,
  }
}

/**
 * Returns whether the watch can be saved. It needs a name, at least one target or a topic, and has
 * to watch emails, calls or both.
 */
export const canSavePriorityWatch = (draft: WatchDraft) =>
  draft.display_name.trim() !== '' &&
  (getWatchTargetsIncludingInput(draft).length > 0 || draft.topic.trim() !== '') &&
  (draft.email_enabled || draft.phone_enabled)

/** Returns the changes to the draft of a watch that make it watch this contact or user. */
export function getDraftChangesToWatchPerson(
  draft: WatchDraft,
  identity: WatchIdentity,
): Partial<WatchDraft> {
  const { display_name, source_type, source_reference_id } = identity
  const isWholeName = display_name.trim().split(/\s+/).length > 1
  const targets = [
    ...draft.targets,
    { target_type: source_type, target_value: String(source_reference_id) },
    ...(isWholeName ? [{ target_type: 'signature_name', target_value: display_name }] : []),
  ]
  const getWatchTargetKey = ({ target_type, target_value }: WatchTarget) =>
    `${target_type} ${target_value}`
  const uniqueTargets = new Map<string, WatchTarget>()
  for (const target of targets)
    if (!uniqueTargets.has(getWatchTargetKey(target)))
      uniqueTargets.set(getWatchTargetKey(target), target)
  return { display_name, source_type, source_reference_id, targets: [...uniqueTargets.values()] }
}

/**
 * Returns the label for the end time of a watch: "Expired" if it has passed, otherwise "Until".
 * Undefined if the watch never ends.
 */
export function getPriorityWatchExpiryLabel(expiresAt: string, now: number) {
  const end = parseTimeFromService(expiresAt)?.getTime()
  return end && (end <= now ? 'Expired' : 'Until')
}
