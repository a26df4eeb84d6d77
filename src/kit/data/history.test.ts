import { afterEach, expect, test, vi } from 'vitest'
import { addUndoStep, recordChange, redo, startHistory, undo, type UndoHistory } from './history.ts'

test('up to thirty changes can be undone and redone', () => {
  let steps = startHistory(0)
  for (let value = 1; value <= 31; value++) steps = recordChange(steps, value)
  steps = undo(undo(steps))
  expect(steps.value).toBe(29)
  expect(redo(redo(redo(steps))).value).toBe(31)
  for (let times = 0; times < 40; times++) steps = undo(steps)
  expect(steps.value).toBe(1)
})

test('a new change clears the redo steps, unless the value stays the same', () => {
  const steps = undo(recordChange(recordChange(startHistory({ x: 1 }), { x: 2 }), { x: 3 }))
  expect(redo(recordChange(steps, { x: 2 })).value).toEqual({ x: 3 })
  expect(redo(recordChange(steps, { x: 4 })).value).toEqual({ x: 4 })
  // While the user drags, the value changes many times, but only the end of the drag adds a step.
  expect(undo(addUndoStep({ ...steps, value: { x: 9 } }, steps.value)).value).toEqual({ x: 2 })
})

afterEach(() => {
  vi.useRealTimers()
})

test('changes of the same kind are undone in one step if they are less than a second apart', () => {
  vi.useFakeTimers()
  const type = (steps: UndoHistory<string>, text: string, afterMs: number, name = 'title') => {
    vi.advanceTimersByTime(afterMs)
    return recordChange(steps, text, name)
  }
  let steps = type(startHistory(''), 'r', 0)
  steps = type(type(steps, 'ro', 900), 'roof', 900)
  expect(undo(steps).value).toBe('')
  steps = type(type(steps, 'roofs', 1000), 'Roofs', 0, 'case')
  expect([undo(steps).value, undo(undo(steps)).value]).toEqual(['roofs', 'roof'])
  // A change after an undo starts a new step, and a step that ends with its first value is removed.
  expect(undo(type(undo(steps), 'roofing', 0, 'case')).value).toBe('roofs')
  expect(undo(type(steps, 'roofs', 0, 'case')).value).toBe('roof')
})
