import { wrapHttpClient, createHttpClient, RequestError } from '../../../lib/http.ts'
import {
  anyId,
  flag,
  id,
  list,
  optional,
  number,
  type Read,
  object,
  text,
} from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { path } from '../../../lib/urls.ts'
import { myFactsErrorMessage, toReadableError } from './peopleErrors.ts'

const ENTRY = {
  id: anyId,
  /** Where the entry comes from. "stated" means that the user has added it directly. */
  source: text,
  source_thread_id: optional(anyId),
  revision: optional(number),
}

const readRelationship = object({
  ...ENTRY,
  relationship: text,
  /** Name of the relationship if `relationship` is empty. */
  attribute_key: text,
  /** Name of the person to whom this person is related. Empty if that is the user. */
  anchor_subject_name: text,
  details: text,
  legacy_relationship: flag,
  mention_count: number,
})

export type RelationshipEntry = Read<typeof readRelationship>

const readDate = object({
  ...ENTRY,
  date_type: text,
  /** Calendar day without a time, for example "2026-12-24". */
  the_date: text,
  recurs_annually: flag,
  label: text,
  reminder: object({ active: flag, offset_value: number, offset_unit: text }),
})

export type DateEntry = Read<typeof readDate>

const readFact = object({
  ...ENTRY,
  category: text,
  attribute_key: text,
  /** Type of the value: "text", "boolean", "number", or "subject" for another person. */
  value_type: text,
  value: (value: unknown) => (typeof value === 'boolean' ? value : text(value)),
  display_value: text,
  mention_count: number,
})

export type FactEntry = Read<typeof readFact>

/** Reads a person with everything that the assistant remembers about them. */
const readPerson = object({
  subject_id: id,
  display_name: text,
  is_self: flag,
  relationship_to_owner: text,
  aliases: list(text),
  context_notes: text,
  revision: optional(number),
  relationships: list(readRelationship),
  dates: list(readDate),
  facts: list(readFact),
})

export type MyFactsPerson = Read<typeof readPerson>

export const DATE_TYPES = [
  { value: 'birthday', label: 'Birthday' },
  { value: 'anniversary', label: 'Anniversary' },
  { value: 'renewal', label: 'Renewal' },
  { value: 'deadline', label: 'Deadline' },
  { value: 'milestone', label: 'Milestone' },
  { value: 'other', label: 'Other' },
]

export const CATEGORIES = [
  { value: 'attribute', label: 'Attribute' },
  { value: 'preference', label: 'Preference' },
  { value: 'identifier', label: 'Identifier' },
  { value: 'location', label: 'Location' },
  { value: 'note', label: 'Note' },
]

export const VALUE_TYPES = [
  { value: 'text', label: 'Text' },
  { value: 'boolean', label: 'Yes / No' },
  { value: 'number', label: 'Number' },
]

/** Returns whether a date of this type needs no label, because the type already says what it is. */
export const isDateLabelOptional = (dateType: string) =>
  ['', 'birthday', 'anniversary'].includes(dateType)

/** Returns an error message if a date has no label but its type requires one. */
export const getDateLabelError = (label: string, { date_type }: { date_type: string }) =>
  !isDateLabelOptional(date_type) && !label.trim() && myFactsErrorMessage('date_label_required')

const request = createHttpClient({
  base: '/api/my-facts',
  errorMessageSources: ['error'],
  fallbackMessage: (status) => `Request failed (${status})`,
})

export async function loadPeople(signal: AbortSignal): Promise<readonly MyFactsPerson[]> {
  const { people } = await request('', {
    signal,
    read: object({ people: list(readPerson) }),
    retry419: true,
    fallbackMessage: 'Could not load People & Dates.',
  })
  return people
}

const write = wrapHttpClient(request, async (call) => {
  try {
    return await call()
  } catch (failure) {
    throw failure instanceof RequestError ? toReadableError(failure) : failure
  }
})

export type EntryKind = 'fact' | 'date'

export type EntryId = DateEntry['id']

const idempotentRequest = createIdempotentClient(write)

/**
 * Adds an entry about a person. The service can reject it with a successful status code.
 * `defaultErrorMessage` is shown if the service gives no reason.
 */
export const addPersonEntry = (json: object, defaultErrorMessage = 'Could not save that entry.') =>
  idempotentRequest.create('', {
    json,
    fallbackMessage: (status) =>
      status < 400 ? defaultErrorMessage : `Request failed (${status})`,
    isSuccess: ({ success, error, status }) =>
      success !== false && !error && status !== 'conflict' && status !== 'rejected',
  })

export const savePerson = (personId: number, json: object) =>
  write(path`/subject/${personId}`, { method: 'PATCH', json })

export const saveEntry = (kind: EntryKind, id: EntryId, json: object) =>
  write(path`/${kind}/${id}`, { method: 'PATCH', json })

export const deletePerson = (personId: number) =>
  write(path`/subject/${personId}`, { method: 'DELETE' })

export const deleteEntry = (kind: EntryKind, id: EntryId) =>
  write(path`/${kind}/${id}`, { method: 'DELETE' })

export const mergePeople = (duplicate: MyFactsPerson, keptPerson: MyFactsPerson) =>
  idempotentRequest.create(path`/subject/${duplicate.subject_id}/merge`, {
    identity: [duplicate.subject_id, keptPerson.subject_id],
    json: {
      target_subject_id: keptPerson.subject_id,
      source_revision: duplicate.revision,
      target_revision: keptPerson.revision,
    },
  })

export const createReminder = (dateId: EntryId) =>
  idempotentRequest.update(path`/date/${dateId}/remind`, {
    read: object({ next_at: text }),
    json: { offset_value: 1, offset_unit: 'months' },
  })

/** Splits a comma-separated list of names. Empty names are removed. */
export const parseCommaSeparatedNames = (text: string): string[] =>
  text
    .split(',')
    .map((name) => name.trim())
    .filter(Boolean)

/**
 * Converts the value of a fact to another type, for display and for the request. Text that isn't a
 * number becomes empty if the new type is "number".
 */
export function convertValueToFactType(type: string, value: unknown): string | boolean {
  const text = ['string', 'number', 'boolean'].includes(typeof value) ? String(value) : ''
  if (type === 'boolean') return !['', 'false', 'no', '0'].includes(text.toLowerCase())
  return type === 'number' && Number.isNaN(Number(text)) ? '' : text
}

export const countPersonEntries = ({ relationships, dates, facts }: MyFactsPerson) =>
  relationships.length + dates.length + facts.length

export const formatPersonEntryCount = (person: MyFactsPerson) =>
  formatCountWithNoun(countPersonEntries(person), 'entry', 'entries')

export function factSourceLabel(source: string, threadId: DateEntry['source_thread_id']): string {
  if (threadId) return 'Saved from chat'
  return source === 'stated' ? 'Added directly' : replaceUnderscoresWithSpaces(source)
}

export const replaceUnderscoresWithSpaces = (key: string) => key.replaceAll('_', ' ')
