import { expect, test } from 'vitest'
import type { UploadPolicy } from '../../files/index.ts'
import { FAQ_CATEGORIES } from './faq/faqs.tsx'
import { findHelpQuestions } from './faq/findHelpQuestions.ts'
import { HELP_GUIDE_CATALOG } from './guide/catalog.ts'
import { withLiveFileFormats } from './guide/liveFormats.ts'
import {
  groupMatchingTutorialsByCategory,
  TUTORIAL_CATEGORIES,
  VIDEO_TUTORIALS,
} from './tutorials/tutorials.ts'

const expectUnique = (ids: readonly string[]) => expect(new Set(ids).size).toBe(ids.length)

test('all tutorials are listed, and searching for a title only finds that tutorial', () => {
  const counts = Object.keys(TUTORIAL_CATEGORIES).map(
    (category) => VIDEO_TUTORIALS.filter((tutorial) => tutorial.category === category).length,
  )
  expect(counts).toEqual([7, 11, 6, 11, 10, 4, 5])
  expectUnique(VIDEO_TUTORIALS.map(({ id }) => id))
  const lesson = VIDEO_TUTORIALS.find(({ id }) => id === 'ms-1')!
  expect(
    groupMatchingTutorialsByCategory('all', lesson.title).flatMap(({ tutorials }) => tutorials),
  ).toEqual([lesson])
})

test.each([
  ['all', '  ', 54],
  ['team_mgmt', '', 4],
  ['all', ' receipts', 1],
  ['personal', 'receipts', 0],
  ['all', 'zebra', 0],
] as const)(
  'searching the tutorials of the category “%s” for “%s” finds %i of them',
  (category, search, count) => {
    expect(
      groupMatchingTutorialsByCategory(category, search).flatMap(({ tutorials }) => tutorials),
    ).toHaveLength(count)
  },
)

test('searching the FAQs also finds text in tips, and doesn’t change the keys of the questions', () => {
  const all = FAQ_CATEGORIES.flatMap(({ items }) => items)
  expect([all.length, all.filter(({ tip }) => tip).length]).toEqual([39, 10])
  const keys = (search: string, category?: string) =>
    findHelpQuestions(search, category).flatMap(({ items }) => items.map(({ key }) => key))
  expect(keys('x')).toHaveLength(39)
  expect(keys('', 'files')).toEqual(['files-0', 'files-1', 'files-2'])
  // Only a tip of the second question contains this text. The search ignores the category.
  expect(keys('WHICH PANEL IS OPEN', 'files')).toEqual(['talking-1'])
})

test('the help guide has no duplicate topics, and lists the currently accepted file formats', () => {
  const topics = HELP_GUIDE_CATALOG.flatMap((category) => category.topics)
  expect(topics).toHaveLength(60)
  expectUnique(topics.map(({ id }) => id))
  const create = HELP_GUIDE_CATALOG.find(({ id }) => id === 'create')!
  const policy = {
    formats: { extensions: ['pdf', 'docx', 'png', 'zip', 'sql', 'heic'] },
    labels: { summary: 'Up to 10 files' },
  } as unknown as UploadPolicy
  const files = withLiveFileFormats(create, policy).topics.find(({ id }) => id === 'files')
  expect(files?.subsections.find(({ heading }) => heading === 'Supported Formats')?.steps).toEqual([
    'Documents: .pdf, .docx',
    'Images: .png',
    'Archives: .zip',
    'Code and configuration: .sql',
  ])
  expect(files?.notes?.lines[1]).toBe('Up to 10 files')
  expect(withLiveFileFormats(create, null)).toBe(create)
})
