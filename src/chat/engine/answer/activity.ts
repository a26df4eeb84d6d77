import type { ActivityEntry } from '../records.ts'
import { textOf, type Fields } from '../../../lib/read.ts'

/** Reads the progress step of an event. Returns null if it has no status text. */
export function readActivity(event: Fields): ActivityEntry | null {
  const status = textOf(event['status']).trim()
  if (!status) return null
  const { sequence } = event
  return {
    status,
    ts: timeOf(event),
    requestId: optional(event['request_id']),
    stepId: optional(event['step_id']),
    sequence: typeof sequence === 'number' ? sequence : undefined,
    source: optional(event['source']),
    category: optional(event['category']),
    state: optional(event['state']),
    replaceKey: optional(event['replace_key']),
    toolName: optional(event['tool_name']) ?? null,
  }
}

/** Adds a step unless the log already contains it, and keeps the latest `limit` steps. */
export function addActivity(
  log: readonly ActivityEntry[],
  entry: ActivityEntry,
  limit: number,
): readonly ActivityEntry[] {
  const isKnown = entry.requestId && entry.stepId && log.some((known) => isSameStep(known, entry))
  return isKnown ? log : [...log, entry].slice(-limit)
}

const CHATTER = [
  'processing:',
  'preparing response',
  'streaming response',
  'routing ',
  'connecting ',
]
const STRUCTURE = ['request_id', 'step_id', 'source', 'category', 'state', 'replace_key']

/** Whether the event is technical noise: a known phrase without any details. */
export function isChatter(event: Fields): boolean {
  const status = textOf(event['status']).trim().toLowerCase()
  return (
    !STRUCTURE.some((field) => event[field]) && CHATTER.some((phrase) => status.startsWith(phrase))
  )
}

function timeOf({ occurred_at_ms: exact, occurred_at: text }: Fields): number {
  const time = typeof exact === 'number' ? exact : Date.parse(textOf(text))
  return Number.isFinite(time) ? time : Date.now()
}

const optional = (value: unknown) => textOf(value) || undefined

const isSameStep = (a: ActivityEntry, b: ActivityEntry) =>
  a.requestId === b.requestId &&
  a.stepId === b.stepId &&
  a.state === b.state &&
  a.status === b.status
