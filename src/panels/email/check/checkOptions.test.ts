import { expect, test } from 'vitest'
import {
  isFolderSelectionValid,
  getReviewLimitOptions,
  NO_OPTIONS,
  getMailCheckLabels,
  type CheckOptions,
} from './checkOptions.ts'

test.each<[what: string, Partial<CheckOptions>, start: string, limit: string]>([
  ['no options', {}, 'Check Mail', 'Newest unread messages'],
  ['a blank subject', { subject: '  ' }, 'Check Mail', 'Newest unread messages'],
  ['a subject', { subject: 'roof' }, 'Search Mail', 'Maximum results'],
  ['a date', { date_from: '2026-12-01' }, 'Search Mail', 'Maximum results'],
  ['a topic', { topic: 'leaks' }, 'Check Mail', 'Maximum matches'],
  [
    'a sender and a topic',
    { email: 'a@b.example', topic: 'leaks' },
    'Check Mail',
    'Maximum matches',
  ],
])(
  'the button and the limit label of the mail check match the search options: %s',
  (_, options, start, limit) => {
    expect(getMailCheckLabels({ ...NO_OPTIONS, ...options })).toMatchObject({
      startLabel: start,
      limitLabel: limit,
    })
  },
)

test.each([
  [150, [25, 50, 100, 150]],
  [200, [25, 50, 100, 200]],
  [500, [25, 50, 100, 200, 500]],
])(
  'the mail check offers review limits up to the maximum of the service, here %i',
  (most, limits) => expect(getReviewLimitOptions(most)).toEqual(limits),
)

test('a mail check of selected folders needs at least one folder, and all of them must still exist', () => {
  const selectFolders = (...folders: string[]) => ({
    ...NO_OPTIONS,
    folderMode: 'selected' as const,
    folders,
  })
  const listed = [{ value: 'a', label: 'A' }]
  expect(isFolderSelectionValid(NO_OPTIONS, null)).toBe(true)
  expect(isFolderSelectionValid(selectFolders(), listed)).toBe(false)
  expect(isFolderSelectionValid(selectFolders('a'), null)).toBe(false)
  expect(isFolderSelectionValid(selectFolders('a', 'gone'), listed)).toBe(false)
  expect(isFolderSelectionValid(selectFolders('a'), listed)).toBe(true)
})
