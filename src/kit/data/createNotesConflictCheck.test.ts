import { expect, test } from 'vitest'
import { createNotesConflictCheck } from './createNotesConflictCheck.ts'

/**
 * One click on "Save": the notes that the service has, the typed notes, and the notes that the user
 * began with. `told` means that a conflict is reported.
 */
type SaveAttempt = [latest: string, typed: string, begun: string, isTold?: 'told']

test.each<[string, SaveAttempt[]]>([
  [
    'own notes are no conflict, even after lost responses and failures',
    [
      ['', 'Gate', ''],
      ['Gate', 'Gate code', ''],
      ['Gate', 'Gate code 12', ''],
      ['Gate', 'Gate code 12.', ''],
    ],
  ],
  [
    'notes of a colleague are reported once, even if the next save fails',
    [
      ['Dog', 'Gate', '', 'told'],
      ['Dog', 'Gate', ''],
      ['Dog', 'Gate code', ''],
    ],
  ],
  [
    'notes that a colleague has restored after a save are reported',
    [
      ['Dog', 'Gate', 'Dog'],
      ['Dog', 'Gate code', 'Gate', 'told'],
    ],
  ],
  [
    'different spaces and line endings are no conflict',
    [['Gate\r\nDog', 'Gate\nDog\nCat', ' Gate\nDog ']],
  ],
])('saving notes: %s', (_, presses) => {
  const check = createNotesConflictCheck()
  const results = presses.map(([latest, typed, begun]) => {
    try {
      check(latest, typed, begun)
      return undefined
    } catch {
      return 'told'
    }
  })
  expect(results).toEqual(presses.map(([, , , isTold]) => isTold))
})
