import { expect, test } from 'vitest'
import { getRunOutcome } from './outcome.ts'
import { describeRunStatistics, getModelAttemptsIfSeveral } from './runDetails.ts'
import { buildRunsQuery, buildRunsCsvExportQuery, DEFAULT_RUNS_QUERY, readRun } from './runs.ts'
import { describeConformanceEvidence, readEvidence } from './matrix/matrix.ts'

const LIMITS =
  '[partial_result] 3/5 steps completed; 2 stopped at limits, 0 failed, 0 skipped. See the report for remaining gaps.'
const RESEARCH = '[partial_result] [research_coverage] Two answered.'
const COVERAGE = 'Prices\n\n<!-- qv:research-coverage -->'

test.each<[object, string, string]>([
  [
    { run_status: 'aborted_time', error_message: LIMITS, memory_value: '**Two** offers' },
    'Results available',
    'Two offers',
  ],
  [
    {
      run_status: 'aborted_time',
      error_message: LIMITS,
      memory_value: 'Two',
      conformance_artifact_id: 3,
    },
    'Results need review',
    'Results need review: 3/5 steps completed',
  ],
  [
    { run_status: 'failure', error_message: '[partial_result] Two of four.' },
    'Needs attention',
    'Needs attention: Two of four.',
  ],
  [
    { run_status: 'aborted_cost', error_message: 'Over $5.' },
    'Stopped at limit',
    'Limit reached: Over $5.',
  ],
  [
    { run_status: 'failure', error_message: RESEARCH, memory_value: COVERAGE, summary: 'Prices' },
    'Research results',
    'Prices',
  ],
  [
    {
      run_status: 'failure',
      error_message: RESEARCH,
      memory_value: `${COVERAGE} An execution problem also interrupted this run.`,
    },
    'Needs attention',
    'Needs attention: Two answered.',
  ],
  [
    { run_status: 'success', error_message: '[review_unresolved]', summary: 'Two' },
    'Review notes',
    'Two',
  ],
  [{ run_status: 'cancelled' }, 'Cancelled', 'Cancelled by user'],
  [{ run_status: 'queued' }, 'Inflight', '⏳ Queued — waiting for the worker to pick this up.'],
  [{ run_status: 'planning_complete' }, 'Planning', 'Multi-step decomposition complete'],
  [{ run_status: 'success', significance: 'minor' }, 'Minor', 'No summary'],
  [{ run_status: 'success', summary: 'x'.repeat(200) }, 'Completed', `${'x'.repeat(179)}…`],
])('the routine run %j shows the badge "%s" and the text "%s"', (run, label, line) => {
  const outcome = getRunOutcome(readRun({ run_id: 1, ...run })!)
  expect(outcome.badge.label).toBe(label)
  expect(outcome.summaryLine).toContain(line)
})

test.each([
  ['success', 'Mailbox full.'],
  ['failure', null],
])(
  'a routine run with the status %s whose email couldn’t be delivered shows the delivery problem %o',
  (run_status, problem) => {
    const error_message = '[delivery:email] Mailbox full.'
    expect(getRunOutcome(readRun({ run_id: 1, run_status, error_message })!).deliveryProblem).toBe(
      problem,
    )
  },
)

test('the details of a routine run leave out unknown numbers, and only list the models if several were tried', () => {
  const run = readRun({ run_id: 4, run_status: 'success' })!
  expect(describeRunStatistics(run)).toBe('Run #4')
  expect(
    describeRunStatistics({ ...run, elapsed_ms: 12_340, input_tokens: 900, output_tokens: 100 }),
  ).toBe('Run #4 · 12.3s · 1,000 tokens')
  expect(getModelAttemptsIfSeveral({ ...run, fallback_chain: '[{"model":"A"}]' })).toEqual([])
  expect(getModelAttemptsIfSeveral({ ...run, fallback_chain: '{broken' })).toEqual([])
  expect(
    getModelAttemptsIfSeveral({ ...run, fallback_chain: '[{"model":"A"},{"model":"B"}]' }),
  ).toHaveLength(2)
})

test('requests for the run history leave out default values, and the CSV export only sends the filters', () => {
  const query = { ...DEFAULT_RUNS_QUERY, q: '  ', per_page: 50, page: 2, include_archived: true }
  const set = Object.entries(buildRunsQuery(query)).filter(([, value]) => value !== null)
  expect(set).toEqual([
    ['per_page', 50],
    ['page', 2],
    ['include_archived', 1],
  ])
  expect(buildRunsCsvExportQuery(query)).toEqual({
    q: null,
    significance: null,
    from: null,
    to: null,
    export: 'csv',
  })
})

test.each([
  [{ quote: 'Slate' }, 'unanchored · 0 evidence ids · 0 verified regions'],
  [
    { pages: [7], evidence_ids: ['a'], anchor_status: 'exact_match', rectangle_count: 1 },
    'Page 7 · exact match · 1 evidence id · 1 verified region',
  ],
  [{ pages: [], quote: '' }, null],
])('the evidence %j in the conformance matrix is described as %j', (evidence, place) => {
  expect(describeConformanceEvidence(readEvidence(evidence))).toBe(place)
})
