import { myFactsErrorMessage } from './peopleErrors.ts'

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

/**
 * Converts the value of a fact to another type, for display and for the request. Text that isn't a
 * number becomes empty if the new type is "number".
 */
export function convertValueToFactType(type: string, value: unknown): string | boolean {
  const text = ['string', 'number', 'boolean'].includes(typeof value) ? String(value) : ''
  if (type === 'boolean') return !['', 'false', 'no', '0'].includes(text.toLowerCase())
  return type === 'number' && Number.isNaN(Number(text)) ? '' : text
}
