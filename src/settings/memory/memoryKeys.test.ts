import { expect, test } from 'vitest'
import { memoryKey, memorySubjectSlug, readKey } from './memoryKeys.ts'

const TYPED = { category: 'policy', subject: '', attribute: '', keyOverride: '' }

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
  // Others would have the same, such as 鈴木 Inc.
  [{ subject: '山田 Inc' }, ''],
  [{ subject: 'Acme', attribute: 'адрес' }, ''],
])('%o makes the key "%s"', (typed, key) => {
  expect(memoryKey({ ...TYPED, ...typed })).toBe(key)
})

test('a long subject is cut', () => {
  expect(memorySubjectSlug('x'.repeat(61))).toHaveLength(60)
})

test.each([
  ['policy::Return_policy::opening_hours', ['Policy', 'Return policy', 'opening hours']],
  ['client', ['Client']],
])('the key "%s" reads %o', (key, words) => {
  const { label, path } = readKey(key)
  expect([label, ...path]).toEqual(words)
})
