import { convertValueToFactType } from './entryFields.ts'

export const ENTRY_KINDS = [
  { value: 'date', label: 'Date' },
  { value: 'relationship', label: 'Relationship only' },
  { value: 'preference', label: 'Preference' },
  { value: 'fact', label: 'Fact' },
] as const

export type NewEntryKind = (typeof ENTRY_KINDS)[number]['value']

/**
 * Initial values of the form for adding an entry about a person. It contains the fields of all
 * kinds of entries, so that switching the kind keeps the input.
 */
export const NEW_ENTRY = {
  subject: '',
  relationship: '',
  date_type: 'birthday',
  the_date: '',
  label: '',
  recurs_annually: true,
  category: 'attribute',
  attribute_key: '',
  value_type: 'text',
  value: '',
  isTrue: true,
  details: '',
}

export type NewEntry = typeof NEW_ENTRY

const FIELDS_BY_KIND = {
  date: ['subject', 'relationship', 'date_type', 'label', 'the_date', 'recurs_annually'],
  relationship: ['subject', 'relationship', 'details'],
  preference: ['subject', 'value'],
  fact: ['subject', 'relationship', 'category', 'attribute_key', 'value_type'],
} as const

/** Returns the request body for a new entry. It only contains the fields of the selected kind. */
export function getNewEntryRequestBody(
  kind: NewEntryKind,
  input: NewEntry,
): Record<string, unknown> {
  const { value_type: type, isTrue, value } = input
  return {
    kind,
    ...Object.fromEntries(FIELDS_BY_KIND[kind].map((name) => [name, input[name]])),
    ...(kind === 'fact' && {
      value: type === 'boolean' ? isTrue : convertValueToFactType(type, value),
    }),
  }
}
