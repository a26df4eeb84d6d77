import { expect, test } from 'vitest'
import { createNotesCheck } from './createNotesCheck.ts'

/** Each press: what the service has by then, what is typed, and what that was begun from. */
type Press = [latest: string, typed: string, begun: string, isTold?: 'told']

test.each<[string, Press[]]>([
  [
    'one’s own after several lost answers and failures',
    [
      ['', 'Gate', ''],
      ['Gate', 'Gate code', ''],
      ['Gate', 'Gate code 12', ''],
      ['Gate', 'Gate code 12.', ''],
    ],
  ],
  [
    'a colleague’s once, also where the save after that fails',
    [
      ['Dog', 'Gate', '', 'told'],
      ['Dog', 'Gate', ''],
      ['Dog', 'Gate code', ''],
    ],
  ],
  [
    'what a colleague has put back after it was saved',
    [
      ['Dog', 'Gate', 'Dog'],
      ['Dog', 'Gate code', 'Gate', 'told'],
    ],
  ],
  ['no other blanks or line ends', [['Gate\r\nDog', 'Gate\nDog\nCat', ' Gate\nDog ']]],
])('tells of %s', (_, presses) => {
  const check = createNotesCheck()
  const told = presses.map(([latest, typed, begun]) => {
    try {
      check(latest, typed, begun)
      return undefined
    } catch {
      return 'told'
    }
  })
  expect(told).toEqual(presses.map(([, , , isTold]) => isTold))
})
