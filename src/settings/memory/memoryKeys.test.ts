/*
 * Checks how memory keys are built from the fields of the form and how they are split again for
 * display. The two directions aren't inverses: accents, punctuation and the attribute's capitals
 * are lost in a key.
 */
import { expect, test } from 'vitest'
import { buildMemoryKey, memorySubjectSlug, parseMemoryKey } from './memoryKeys.ts'

const EMPTY_FIELDS = { category: 'policy', subject: '', attribute: '', keyOverride: '' }

// In the first row, removing "&" leaves two spaces, which collapse into one underscore. An empty
// key means that none can be generated from these fields.
test.each([
  [
    { subject: '  Return policy (2024) ', attribute: ' Opening-Hours & Days' },
    'policy::Return_policy_2024::opening_hours_days',
  ],
  [{ subject: '!!!' }, ''],
  [{ subject: '!!!', keyOverride: ' mine ' }, 'mine'],
  [{ subject: 'Rain', category: '' }, ''],
  [{ subject: 'Müller GmbH', attribute: 'Größe' }, 'policy::Muller_GmbH::grosse'],
  [{ subject: 'Øst & Æble' }, 'policy::Ost_AEble'],
  [{ subject: 'Hawaiʻi' }, 'policy::Hawaii'],
  // Without Latin letters, different names such as 鈴木 Inc would get the same key.
  [{ subject: '山田 Inc' }, ''],
  [{ subject: 'Acme', attribute: 'адрес' }, ''],
])('the memory %o gets the key "%s"', (fields, key) => {
  expect(buildMemoryKey({ ...EMPTY_FIELDS, ...fields })).toBe(key)
})

test('the subject in a memory’s key is limited to 60 characters', () => {
  expect(memorySubjectSlug('x'.repeat(61))).toHaveLength(60)
})

// "client" has no entry in the display table, so its label is the capitalized key part.
test.each([
  ['policy::Return_policy::opening_hours', ['Policy', 'Return policy', 'opening hours']],
  ['client', ['Client']],
])('the memory key "%s" is shown as %o', (key, words) => {
  const { label, path } = parseMemoryKey(key)
  expect([label, ...path]).toEqual(words)
})
