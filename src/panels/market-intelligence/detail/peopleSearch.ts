import { readAnyValue, flag, number, partialObject, text, type Read } from '../../../lib/read.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'

export const readPeopleSearchResponse = partialObject({
  page: number,
  has_more: flag,
  people: readAnyValue,
  added_count: number,
  message: text,
})
export type PeopleSearchResponse = Read<typeof readPeopleSearchResponse>

/** Summarizes the result of a search for people who work at a business. */
export function summarizePeopleSearch({
  people,
  added_count,
  message,
}: PeopleSearchResponse): string {
  // Only responses with `added_count` have a message that summarizes the result.
  if (typeof added_count === 'number' && message) return message
  if (!Array.isArray(people)) return 'People search finished.'
  return people.length > 0
    ? `Search returned ${formatCountWithNoun(people.length, 'profile')}. Existing matches are kept in this research list.`
    : 'No matching people returned on this page. Your existing people remain in the list.'
}
