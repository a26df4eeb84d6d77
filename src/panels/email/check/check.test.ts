import { expect, test } from 'vitest'
import {
  isFolderSelectionValid,
  getLimits,
  NO_OPTIONS,
  describeCheck,
  type CheckOptions,
} from './check.ts'

test.each<[what: string, Partial<CheckOptions>, start: string, limit: string]>([
  ['nothing', {}, 'Check Mail', 'Newest unread messages'],
  ['blanks alone', { subject: '  ' }, 'Check Mail', 'Newest unread messages'],
  ['a subject', { subject: 'roof' }, 'Search Mail', 'Maximum results'],
  ['a date', { date_from: '2026-12-01' }, 'Search Mail', 'Maximum results'],
  ['a topic', { topic: 'leaks' }, 'Check Mail', 'Maximum matches'],
  [
    'a sender and a topic',
    { email: 'a@b.example', topic: 'leaks' },
    'Check Mail',
    'Maximum matches',
  ],
])('labels of the mail check with %s', (_, options, start, limit) => {
  expect(describeCheck({ ...NO_OPTIONS, ...options })).toMatchObject({ start, limit })
})

test.each([
  [150, [25, 50, 100, 150]],
  [200, [25, 50, 100, 200]],
  [500, [25, 50, 100, 200, 500]],
])('review limits up to %i', (most, limits) => expect(getLimits(most)).toEqual(limits))

test('checking selected folders requires at least one, and all of them must exist', () => {
  const chosen = (...folders: string[]) => ({
    ...NO_OPTIONS,
    folderMode: 'selected' as const,
    folders,
  })
  const listed = [{ value: 'a', label: 'A' }]
  expect(isFolderSelectionValid(NO_OPTIONS, null)).toBe(true)
  expect(isFolderSelectionValid(chosen(), listed)).toBe(false)
  expect(isFolderSelectionValid(chosen('a'), null)).toBe(false)
  expect(isFolderSelectionValid(chosen('a', 'gone'), listed)).toBe(false)
  expect(isFolderSelectionValid(chosen('a'), listed)).toBe(true)
})
