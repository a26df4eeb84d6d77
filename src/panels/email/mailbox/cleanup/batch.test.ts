import { expect, test } from 'vitest'
import type { Permissions } from '../mailbox.ts'
import { NEW_FOLDER, getCleanupBatch, type BatchChoices, type BatchDefaults } from './batch.ts'

const MOVE: BatchDefaults = { action: 'move', destination: 'Old' }
const ASKED: Permissions = { move: 'ask', archive: 'automatic', trash: 'off' }
const FOLDERS = { archive: 'Archive', trash: 'Trash' }
const createTestBatch = (choices: Partial<BatchChoices>, defaults = MOVE) =>
  getCleanupBatch(
    { selectedGroups: { news: 40 }, keptEmails: {}, overrides: {}, ...choices },
    defaults,
    ASKED,
    FOLDERS,
  )

test('cleanup batch: kept emails aren’t counted, and their ids are sent to the service', () => {
  const keptEmails = { 1: 'news', 2: 'news', 3: 'news', 9: 'unselected' }
  const batch = createTestBatch({ keptEmails })
  expect(batch).toMatchObject({ count: 37, isValid: true })
  expect(batch.requestBody).toMatchObject({ groups: ['news'], excluded: [1, 2, 3, 9] })

  const allKept = createTestBatch({
    selectedGroups: { news: 2 },
    keptEmails: { 1: 'news', 2: 'news' },
  })
  expect(allKept).toMatchObject({ count: 0, entries: [], isValid: false })
  expect(allKept.requestBody.groups).toEqual(['news'])
})

test.each<[what: string, boolean, Partial<BatchChoices>, BatchDefaults?]>([
  ['no selected group', false, { selectedGroups: {} }],
  ['no destination', false, {}, { action: 'move', destination: '' }],
  [
    'a destination for a single group',
    true,
    { overrides: { news: { folder: 'News' } } },
    { ...MOVE, destination: '' },
  ],
  [
    'a new folder without a name',
    false,
    { overrides: { news: { folder: NEW_FOLDER, newFolderName: ' ' } } },
  ],
  ['a new folder', true, { overrides: { news: { folder: NEW_FOLDER, newFolderName: ' News ' } } }],
  ['an action that is turned off', false, {}, { action: 'trash', destination: '' }],
  [
    'a permitted action for a single group',
    true,
    { overrides: { news: { action: 'archive' } } },
    { action: 'trash', destination: '' },
  ],
  ['an action without a saved permission', false, {}, { action: 'junk', destination: '' }],
])('a cleanup batch with %s is valid: %s', (_, isValid, choices, usual) => {
  expect(createTestBatch(choices, usual).isValid).toBe(isValid)
})

test('cleanup batch: spaces around the name of a new folder are removed', () => {
  const { entries } = createTestBatch({
    overrides: { news: { folder: NEW_FOLDER, newFolderName: ' News ' } },
  })
  expect(entries).toEqual([
    { group: 'news', action: 'move', destination: 'Old', destination_name: 'News' },
  ])
})
