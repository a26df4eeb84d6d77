import { expect, test } from 'vitest'
import { groupResultsByDay, readResult, routineResultTitle } from './results.ts'

const buildLongText = (blankAt: number) => `${'a'.repeat(blankAt)} ${'b'.repeat(129 - blankAt)}`

test.each([
  [{ result_title: ' Two offers ' }, 'Two offers'],
  [{ memory_value: 'Hello\n## **Two** offers' }, 'Two offers'],
  [{ summary: '__Two__ offers\nand more' }, 'Two offers'],
  [{ summary: '  ' }, 'Result'],
  [{ summary: buildLongText(80) }, `${'a'.repeat(80)}…`],
  [{ summary: buildLongText(50) }, `${buildLongText(50).slice(0, 105)}…`],
])('a routine result with %j is listed under the title %j', (result, title) => {
  expect(routineResultTitle(readResult({ memory_id: 1, ...result })!)).toBe(title)
})

test('routine results are grouped by day in the user’s time zone', () => {
  const evening = new Date(2026, 11, 22, 23, 30).toISOString()
  const morning = new Date(2026, 11, 22, 6, 0).toISOString()
  const results = [evening, morning].map((created_at) => readResult({ memory_id: 1, created_at })!)
  expect(groupResultsByDay(results).map(({ day, results: found }) => [day, found.length])).toEqual([
    ['2026-12-22', 2],
  ])
})
