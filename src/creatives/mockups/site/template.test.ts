/*
 * Checks that copy is the same after being written and read back, and that item and opening hours
 * lines are split at the first separator only.
 */
import { expect, test } from 'vitest'
import { readCopy, readItems, writeCopy, writeItems, writeSiteHours } from './template.ts'

test.each(['A & B', 'one\ntwo', 'a < "b"', ''])(
  'the text "%s" is unchanged after writing and reading its HTML',
  (copy) => {
    expect(readCopy(writeCopy(copy))).toBe(copy)
  },
)

test('lines are split into a title and a text at the first “|”', () => {
  const items = writeItems('faq', 'Opening times? | Daily | weekends too\n\nParking?')
  // The second "|" stays in the answer, and the blank line yields no item.
  expect(items).toEqual([
    { q: 'Opening times?', a: 'Daily | weekends too' },
    { q: 'Parking?', a: '' },
  ])
  expect(readItems({ items })).toBe('Opening times? | Daily | weekends too\nParking? | ')
  expect(writeSiteHours('Monday | 9 to 5')).toEqual({ Monday: '9 to 5' })
})
