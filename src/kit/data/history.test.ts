import { expect, test } from 'vitest'
import { addStep, changeTo, redo, startSteps, undo } from './history.ts'

test('changes are undone and done again, up to thirty of them', () => {
  let steps = startSteps(0)
  for (let value = 1; value <= 31; value++) steps = changeTo(steps, value)
  steps = undo(undo(steps))
  expect(steps.value).toBe(29)
  expect(redo(redo(redo(steps))).value).toBe(31)
  for (let times = 0; times < 40; times++) steps = undo(steps)
  expect(steps.value).toBe(1)
})

test('a new change forgets what was undone; one that changes nothing is no step', () => {
  const steps = undo(changeTo(changeTo(startSteps({ x: 1 }), { x: 2 }), { x: 3 }))
  expect(redo(changeTo(steps, { x: 2 })).value).toEqual({ x: 3 })
  expect(redo(changeTo(steps, { x: 4 })).value).toEqual({ x: 4 })
  // A drag shows many values and is one step at its end.
  expect(undo(addStep({ ...steps, value: { x: 9 } }, steps.value)).value).toEqual({ x: 2 })
})
