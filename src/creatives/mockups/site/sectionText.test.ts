/*
 * Checks that the text formats of the editor fields survive conversion in both directions,
 * including special characters, line breaks and empty text.
 */
import { expect, test } from 'vitest'
import {
  htmlToText,
  formatSectionItemsAsText,
  textToHtml,
  parseSectionItems,
  parseOpeningHours,
} from './sectionText.ts'

test.each(['A & B', 'one\ntwo', 'a < "b"', ''])(
  'the text "%s" is unchanged after writing and reading its HTML',
  (copy) => {
    expect(htmlToText(textToHtml(copy))).toBe(copy)
  },
)

test('in the items of a site section, each line is split into a title and a text at the first “|”', () => {
  const items = parseSectionItems('faq', 'Opening times? | Daily | weekends too\n\nParking?')
  expect(items).toEqual([
    { q: 'Opening times?', a: 'Daily | weekends too' },
    { q: 'Parking?', a: '' },
  ])
  // The blank line is gone, but an item without a description keeps its separator, so "Parking?"
  // comes back as "Parking? | ".
  expect(formatSectionItemsAsText({ items })).toBe(
    'Opening times? | Daily | weekends too\nParking? | ',
  )
  expect(parseOpeningHours('Monday | 9 to 5')).toEqual({ Monday: '9 to 5' })
})
