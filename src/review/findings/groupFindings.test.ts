/*
 * Checks the split by trades and the grouping by severity on four findings that pass through
 * `readDocumentReview` first, so the raw field names are covered as well.
 */
import { expect, test } from 'vitest'
import { readDocumentReview } from '../record/review.ts'
import { groupFindingsBySeverity, splitFindingsByRelevance } from './groupFindings.ts'

/**
 * Finding 2 names no trades, so it is relevant whatever the trades are. Finding 4 is the only one
 * surfaced by a model.
 */
const { findings } = readDocumentReview({
  findings: [
    { id: 1, severity: 'low', affected_trades: ['roofing'] },
    { id: 2, severity: 'high' },
    { id: 3, severity: 'high', affected_trades: ['electrical'] },
    { id: 4, severity: 'high', affected_trades: ['electrical', 'roofing'], surfaced_by_model: 'a' },
  ],
})
const getIds = (found: readonly { id: unknown }[]) => found.map(({ id }) => id)

test.each([
  [[], [1, 2, 3, 4], []],
  [['roofing'], [1, 2, 4], [3]],
  [['plumbing'], [2], [1, 3, 4]],
])('with the trades %j, the findings %j are relevant and %j are not', (trades, inside, outside) => {
  const split = splitFindingsByRelevance(findings, trades)
  expect([getIds(split.relevant), getIds(split.other)]).toEqual([inside, outside])
})

test('findings are sorted by severity, and new ones from a second opinion come first in each group', () => {
  const groups = groupFindingsBySeverity(findings, { newFirst: true })
  // Finding 4 moves ahead of 2 and 3, which keep their order; severities without findings are left
  // out.
  expect(groups.map((group) => [group.severity, getIds(group.findings)])).toEqual([
    ['high', [4, 2, 3]],
    ['low', [1]],
  ])
})
