import { afterEach, expect, test, vi } from 'vitest'
import { addStep, changeTo, redo, startSteps, undo, type Steps } from './history.ts'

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

afterEach(() => {
  vi.useRealTimers()
})

test('changes of one name are one step until somebody pauses', () => {
  vi.useFakeTimers()
  const type = (steps: Steps<string>, text: string, afterMs: number, name = 'title') => {
    vi.advanceTimersByTime(afterMs)
    return changeTo(steps, text, name)
  }
  let steps = type(startSteps(''), 'r', 0)
  steps = type(type(steps, 'ro', 900), 'roof', 900)
  expect(undo(steps).value).toBe('')
  steps = type(type(steps, 'roofs', 1000), 'Roofs', 0, 'case')
  expect([undo(steps).value, undo(undo(steps)).value]).toEqual(['roofs', 'roof'])
  // What was undone is no step any more, and what leads back to its beginning is none either.
  expect(undo(type(undo(steps), 'roofing', 0, 'case')).value).toBe('roofs')
  expect(undo(type(steps, 'roofs', 0, 'case')).value).toBe('roof')
})
