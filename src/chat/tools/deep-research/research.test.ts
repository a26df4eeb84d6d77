import { expect, test } from 'vitest'
import { readResearchRun } from '../../engine/background/researchStatus.ts'
import {
  deepResearchEtaText,
  deepResearchSourceLabel,
  deepResearchSourceTone,
  deepResearchStep,
  getSourceCheckProgress,
  getResearchStatusLine,
  getResearchStepStates,
  getResearchSubtitle,
} from './research.ts'

const createRun = (fields: object) =>
  readResearchRun({ operation_uuid: 'r', thread_id: 7, ...fields })

test.each([
  [{ minimum_minutes: 3, maximum_minutes: 3 }, 'Current source pass: about 3 min'],
  [{ minimum_minutes: 2, maximum_minutes: 5 }, 'Current source pass: 2–5 min'],
  [{ minimum_minutes: 0, maximum_minutes: 4 }, 'Overall time still being estimated'],
  [{ minimum_minutes: 5, maximum_minutes: 3 }, 'Overall time still being estimated'],
  [null, 'Overall time still being estimated'],
])('deep research displays an estimated time of %o as “%s”', (eta, text) => {
  expect(deepResearchEtaText(createRun({ eta }))).toBe(text)
  expect(deepResearchEtaText(createRun({ eta, stage: 'answer_composition' }))).toBe(
    'Finishing the answer',
  )
})

test.each([
  [{}, 1, 'current pending pending pending pending'],
  [{ status: 'running', stage: 'source_selection' }, 2, 'done current pending pending pending'],
  [{ status: 'failed', stage: 'focused_follow_up' }, 3, 'done done halted pending pending'],
  [{ status: 'cancelled', stage: 'cancellation_summary' }, 4, 'done done done halted pending'],
  [{ status: 'partial', stage: 'focused_follow_up', answer: 'A' }, 5, 'done done done done done'],
])('research with %o is in step %i', (fields, step, states) => {
  expect(deepResearchStep(createRun(fields))).toBe(step)
  expect(getResearchStepStates(createRun(fields)).join(' ')).toBe(states)
})

test.each([
  [{ verified_source_count: 7, processed_source_count: 4 }, [7, 7, 0]],
  [{ processed_source_count: 12, selected_source_count: 10 }, [12, 10, 100]],
  [{ processed_source_count: 1, selected_source_count: 3 }, [1, 3, 33]],
])('deep research with %o shows how many sources have been checked', (fields, numbers) => {
  expect(Object.values(getSourceCheckProgress(createRun(fields)))).toEqual(numbers)
})

test.each([
  [{}, 'Deep Research running', 'Preparing research · Overall time still being estimated'],
  [{ status: 'succeeded', answer: 'A' }, 'Deep Research complete', 'Report ready'],
  [{ status: 'failed' }, 'Deep Research could not finish', 'Progress preserved'],
  [{ status: 'partial' }, 'Deep Research complete with limitations', 'Progress preserved'],
  [
    { status: 'partial', termination_reason: 'interrupted', stage_label: 'Checking' },
    'Deep Research interrupted · Partial report',
    'Interrupted during Checking',
  ],
  [
    { status: 'partial', termination_reason: 'interrupted', answer: 'A' },
    'Deep Research interrupted · Partial report',
    'Report ready',
  ],
])('the status of research with %o is “%s”', (fields, line, below) => {
  expect(getResearchStatusLine(createRun(fields), false)).toBe(line)
  expect(getResearchSubtitle(createRun(fields))).toBe(below)
})

test('an unknown status of a research source is displayed as text, with a warning color', () => {
  expect(deepResearchSourceLabel('behind_a_wall')).toBe('behind a wall')
  expect(deepResearchSourceTone('behind_a_wall')).toBe('warning')
  expect(deepResearchSourceLabel('unavailable')).toBe('unavailable')
  expect(deepResearchSourceTone('unavailable')).toBe('error')
})
