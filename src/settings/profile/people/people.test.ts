/*
 * Checks the helpers behind People & Dates as plain functions, without rendering or sending a
 * request. Two tables cover error messages and value conversion, and the last test derives its
 * inputs from `NEW_ENTRY`.
 */
import { expect, test } from 'vitest'
import { getNewEntryRequestBody, NEW_ENTRY } from './newEntry.ts'
import { convertValueToFactType } from './entryFields.ts'
import { parseCommaSeparatedNames } from './people.ts'
import { myFactsErrorMessage } from './peopleErrors.ts'

// The `toString` row guards the own-property check: a plain `MESSAGES[code]` would find the
// function inherited from `Object.prototype`.
test.each([
  [
    'Invalid structured-memory subject: pronoun_subject',
    'Use the person’s name rather than a pronoun such as “she” or “her.”',
  ],
  ['merge_requires_two_people', 'Choose a different person record to keep.'],
  ['moon_is_full', 'moon is full'],
  ['toString', 'toString'],
])('the service’s error "%s" is shown as a readable message', (code, sentence) => {
  expect(myFactsErrorMessage(code)).toBe(sentence)
})

// Valid numbers stay strings, so '7.5' isn't turned into 7.5.
test.each([
  ['boolean', 'Cardamom buns', true],
  ['boolean', 'false', false],
  ['boolean', '', false],
  ['number', 'Cardamom buns', ''],
  ['number', '7.5', '7.5'],
  ['text', 7, '7'],
])('a fact of type %s with the value %o is shown and sent as %o', (type, value, shown) => {
  expect(convertValueToFactType(type, value)).toBe(shown)
})

test('adding an entry to People & Dates sends only the fields for its type', () => {
  const newEntry = { ...NEW_ENTRY, subject: 'Ada', value: 'Football', attribute_key: 'plays' }
  expect(getNewEntryRequestBody('preference', newEntry)).toEqual({
    kind: 'preference',
    subject: 'Ada',
    value: 'Football',
  })
  // The `true` comes from `isTrue` in `NEW_ENTRY`. The text "Football" is ignored for a boolean
  // fact.
  expect(getNewEntryRequestBody('fact', { ...newEntry, value_type: 'boolean' })).toMatchObject({
    value: true,
  })
  expect(getNewEntryRequestBody('date', newEntry)).not.toHaveProperty('value')
  expect(parseCommaSeparatedNames(' Addie, , Ada L. ,')).toEqual(['Addie', 'Ada L.'])
})
