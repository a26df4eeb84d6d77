import type { ActivityEntry } from '../records.ts'
import { toTextOrEmpty, type Fields } from '../../../lib/read.ts'

/** Reads the progress step of an event. Returns null if it has no status text. */
export function readActivityEntry(event: Fields): ActivityEntry | null {
  const status = toTextOrEmpty(event['status']).trim()
  if (!status) return null
  const { sequence } = event
  return {
    status,
    ts: getEventTimeOrNow(event),
    requestId: readOptionalText(event['request_id']),
    stepId: readOptionalText(event['step_id']),
    sequence: typeof sequence === 'number' ? sequence : undefined,
    source: readOptionalText(event['source']),
    category: readOptionalText(event['category']),
    state: readOptionalText(event['state']),
    replaceKey: readOptionalText(event['replace_key']),
    toolName: readOptionalText(event['tool_name']) ?? null,
  }
}

/**
 * Adds a progress step to the log unless the log already contains it, and keeps the latest `limit`
 * steps.
 */
export function appendActivityIfNew(
  log: readonly ActivityEntry[],
  entry: ActivityEntry,
  limit: number,
): readonly ActivityEntry[] {
  const isKnown =
    entry.requestId &&
    entry.stepId &&
    log.some((loggedEntry) => isSameStepAndStatus(loggedEntry, entry))
  return isKnown ? log : [...log, entry].slice(-limit)
}

const NOISE_PHRASES = [
  'processing:',
  'preparing response',
  'streaming response',
  'routing ',
  'connecting ',
]
const DETAIL_FIELDS = ['request_id', 'step_id', 'source', 'category', 'state', 'replace_key']

/**
 * Returns whether a progress event is too technical to be displayed: its status begins with one of
 * the `NOISE_PHRASES`, and it has none of the `DETAIL_FIELDS`.
 */
export function isTechnicalStatusEvent(event: Fields): boolean {
  const status = toTextOrEmpty(event['status']).trim().toLowerCase()
  return (
    !DETAIL_FIELDS.some((field) => event[field]) &&
    NOISE_PHRASES.some((phrase) => status.startsWith(phrase))
  )
}

function getEventTimeOrNow({ occurred_at_ms: exact, occurred_at: text }: Fields): number {
  const time = typeof exact === 'number' ? exact : Date.parse(toTextOrEmpty(text))
  return Number.isFinite(time) ? time : Date.now()
}

const readOptionalText = (value: unknown) => toTextOrEmpty(value) || undefined

const isSameStepAndStatus = (a: ActivityEntry, b: ActivityEntry) =>
  a.requestId === b.requestId &&
  a.stepId === b.stepId &&
  a.state === b.state &&
  a.status === b.status
