import { expect, test } from 'vitest'
import { isPartialRoutineRun, plainReportText } from './index.ts'

const stopped = (completed: number, all: number, atLimits: number, failed = 0) =>
  `[partial_result] ${completed}/${all} steps completed; ${atLimits} stopped at limits, ${failed} failed, 0 skipped. See the report for remaining gaps.`

test.each([
  ['aborted_time', ` ${stopped(3, 5, 2)}\n`, 'Two offers', true],
  ['aborted_cost', stopped(0, 2, 2), 'Two offers', true],
  ['failure', stopped(3, 5, 2), 'Two offers', false],
  ['aborted_time', stopped(3, 6, 2), 'Two offers', false],
  ['aborted_time', stopped(5, 5, 0), 'Two offers', false],
  ['aborted_time', stopped(3, 5, 2, 1), 'Two offers', false],
  ['aborted_time', `${stopped(3, 5, 2)} Sorry.`, 'Two offers', false],
  ['aborted_time', stopped(3, 5, 2), '  ', false],
  ['aborted_time', null, 'Two offers', false],
])('%s with %j and the output %j has partial results: %s', (status, error, output, isPartial) => {
  expect(isPartialRoutineRun(status, error, output)).toBe(isPartial)
})

test.each([
  [
    '## 📋 Two **offers**\n\nSee [the list](/files/7_a) ![](/a.png) today',
    'Two offers See the list today',
  ],
  ['<!-- qv:\nnote -->_Done_ by 👷🏽‍♀️ `Dana`', 'Done by Dana'],
  [
    '[![The roof](/roof.png)](https://a.example/roof_(north)) of crew_plan.csv',
    'The roof of crew_plan.csv',
  ],
])('the report %j reads %j', (report, text) => {
  expect(plainReportText(report)).toBe(text)
})
