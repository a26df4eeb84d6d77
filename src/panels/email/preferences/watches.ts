import { flag, idAsIs, list, optional, number, object, text, type Read } from '../../../lib/read.ts'
import { parseTimeFromService } from '../../../lib/time.ts'
import type { WatchIdentity } from './preferences.ts'
import { getWatchTargetsIncludingInput } from './watchTargets.ts'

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

export const getWatchOptions = ({ targets }: Pick<PriorityWatch, 'targets'>) =>
  targets.find(({ metadata }) => metadata.watch_options)?.metadata.watch_options ?? readOptions({})

/** Returns the initial values of the form that edits a watch. */
export function toWatchDraft(watch: PriorityWatch): WatchDraft {
  const { match_count: _, last_matched_at: __, ...facts } = watch
  const { topic, expires_at, inboxes, all_accounts } = getWatchOptions(watch)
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
 * Returns whether the watch can be saved. It needs a name, at least one target or a topic, and has
 * to watch emails, calls or both.
 */
export const canSaveWatch = (draft: WatchDraft) =>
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
  const personTarget = { target_type: source_type, target_value: String(source_reference_id) }
  const nameTarget = { target_type: 'signature_name', target_value: display_name }
  const targets = [...draft.targets, personTarget, ...(isWholeName ? [nameTarget] : [])]
  return {
    display_name,
    source_type,
    source_reference_id,
    targets: removeDuplicateTargets(targets),
  }
}

const removeDuplicateTargets = (targets: readonly WatchTarget[]) =>
  targets.filter(
    (target, index) => targets.findIndex((other) => isSameTarget(other, target)) === index,
  )

const isSameTarget = (a: WatchTarget, b: WatchTarget) =>
  a.target_type === b.target_type && a.target_value === b.target_value

/**
 * Returns the label for the end time of a watch: "Expired" if it has passed, otherwise "Until".
 * Undefined if the watch never ends.
 */
export function getWatchEndLabel(expiresAt: string, now: number) {
  const end = parseTimeFromService(expiresAt)?.getTime()
  return end && (end <= now ? 'Expired' : 'Until')
}
