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
import { formatCountWithNoun } from '../../../lib/text.ts'

/** What all entries about a person have in common. */
const ENTRY_FIELDS = {
  id: anyId,
  /** Where the entry comes from. "stated" means that the user has added it directly. */
  source: text,
  source_thread_id: optional(anyId),
  revision: optional(number),
}

const readRelationship = object({
  ...ENTRY_FIELDS,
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
  ...ENTRY_FIELDS,
  date_type: text,
  /** Calendar day without a time, for example "2026-12-24". */
  the_date: text,
  recurs_annually: flag,
  label: text,
  reminder: object({ active: flag, offset_value: number, offset_unit: text }),
})

export type DateEntry = Read<typeof readDate>

const readFact = object({
  ...ENTRY_FIELDS,
  category: text,
  attribute_key: text,
  /** Type of the value: "text", "boolean", "number", or "subject" for another person. */
  value_type: text,
  value: (value: unknown) => (typeof value === 'boolean' ? value : text(value)),
  display_value: text,
  mention_count: number,
})

export type FactEntry = Read<typeof readFact>

export type EntryId = DateEntry['id']

/** Reads a person with everything that the assistant remembers about them. */
export const readPerson = object({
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

/** Splits a comma-separated list of names. Empty names are removed. */
export const parseCommaSeparatedNames = (text: string): string[] =>
  text
    .split(',')
    .map((name) => name.trim())
    .filter(Boolean)

export const countPersonEntries = ({ relationships, dates, facts }: MyFactsPerson) =>
  relationships.length + dates.length + facts.length

export const formatPersonEntryCount = (person: MyFactsPerson) =>
  formatCountWithNoun(countPersonEntries(person), 'entry', 'entries')

export function factSourceLabel(source: string, threadId: DateEntry['source_thread_id']): string {
  if (threadId) return 'Saved from chat'
  return source === 'stated' ? 'Added directly' : replaceUnderscoresWithSpaces(source)
}

export const replaceUnderscoresWithSpaces = (key: string) => key.replaceAll('_', ' ')
