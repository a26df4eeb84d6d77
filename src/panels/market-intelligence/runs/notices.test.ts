/*
 * Checks the pure functions that select, group and summarise research for notices and reloads. The
 * helpers pass plain facts through `readRun`, so the runs have the shape that the panel works
 * with.
 */
import { expect, test } from 'vitest'
import { readRun } from '../records.ts'
import {
  getActiveResearchRuns,
  getEndedRunsKey,
  groupRunsForNotices,
  getRunNoticeKey,
} from './notices.ts'

const createRun = (id: number, facts: object) => readRun({ id, ...facts })!
const createLookup = (id: number, result_id: number, status = 'running') =>
  createRun(id, { kind: 'apollo_phone', status, result_id, resource_id: 9 })

test('contact lookups of one business share a notice, and those that need attention come first', () => {
  const runs = [
    createLookup(1, 5),
    createRun(2, { kind: 'enrichment', status: 'queued' }),
    createLookup(3, 5, 'needs_attention'),
    createLookup(4, 6),
  ]
  const getGroupedIds = (visible: number[]) =>
    groupRunsForNotices(runs, new Set(visible)).map((group) => group.map(({ id }) => id))
  // Run 3 precedes run 1 because it needs attention. The groups themselves keep the order in which
  // their first run appeared.
  expect(getGroupedIds([])).toEqual([[3, 1], [2], [4]])
  expect(getGroupedIds([5])).toEqual([[2], [4]])
})

test('a dismissed notice reappears when the status of the research changes', () => {
  const queued = createRun(1, { kind: 'enrichment', status: 'queued' })
  const dismissed = [getRunNoticeKey(queued)]
  expect(
    getActiveResearchRuns([queued, { ...queued, id: 2, status: 'complete' }], dismissed),
  ).toEqual([])
  expect(getActiveResearchRuns([{ ...queued, status: 'running' }], dismissed)).toHaveLength(1)
})

test('Market Intelligence: a saved list is only reloaded when research on this list has finished', () => {
  const runs = [
    createLookup(1, 5, 'complete'),
    createLookup(2, 5),
    { ...createLookup(3, 5, 'partial'), resource_id: 8 },
  ]
  // Run 2 is still running and run 3 belongs to list 8, which leaves run 1.
  expect(getEndedRunsKey(runs, 9)).toBe('1:complete')
})
