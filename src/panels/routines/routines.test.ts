import { expect, test } from 'vitest'
import { sectionGroupStatus, getStepCountLabel } from './list/RoutineSteps.tsx'
import { groupStepsByDocument, describeReadingSteps } from './documentSteps.ts'
import { readRoutineList } from './routines.ts'

const STEPS = ['Extract: Lease — 1', 'Extract: Lease — 2', 'Rules', 'Extract: Lease — appendix']
const COVERAGE = [
  { name: 'Lease', reading_passes: 2 },
  { name: 'Rules', reading_passes: 0, sections_discovered: 0 },
]

const readRoutineWithSteps = (config: unknown, states = {}) =>
  readRoutineList({
    subagents: [{ id: 1, has_subroutines: '1', output_config: config }],
    step_names_by_parent: { 1: STEPS.map((name, index) => ({ id: index + 1, name })) },
    step_statuses_by_parent: { 1: states },
  }).routines[0]!

test.each([
  ['a list', COVERAGE],
  ['an object', { documents: COVERAGE }],
])(
  'the steps of a routine that compares documents are grouped by document if the coverage data is %s',
  (_, coverage) => {
    const config = JSON.stringify({
      routine_type: 'document_conformance',
      conformance_extraction_coverage: coverage,
    })
    const routine = readRoutineWithSteps(config, { 1: 'done', 2: 'failed' })
    const groups = routine.stepsByDocument ?? []
    expect(
      groups.map((group) => [group.name, describeReadingSteps(group), sectionGroupStatus(group)]),
    ).toEqual([
      ['Lease', 'read in 3 sections', '1 failed · 1/3 complete'],
      ['Rules', 'read in 1 pass', '1 ready'],
    ])
    expect(getStepCountLabel(routine)).toBe('4 sections · 1/4 complete')
  },
)

test('a routine with invalid settings or without run statistics is still listed', () => {
  const routine = readRoutineWithSteps('{broken')
  expect(getStepCountLabel(routine)).toBe('4 steps')
  expect(routine).toMatchObject({ isMultiStep: true, runs: 0, lastRun: '', inFlight: null })
  expect(readRoutineList({}).stats).toMatchObject({ preparing: 0, setup_failed: 0 })
})

test('steps of a comparison without coverage data are grouped by the document in their names', () => {
  const steps = Array.from({ length: 300 }, (_, index) => ({
    name: `Extract: Book ${index % 3} — ${index}`,
  }))
  expect(groupStepsByDocument([], steps).map((group) => group.steps.length)).toEqual([
    100, 100, 100,
  ])
})
