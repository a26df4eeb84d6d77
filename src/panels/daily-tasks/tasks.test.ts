import { expect, test } from 'vitest'
import {
  applyTaskOrder,
  getTaskIdsAfterMove,
  getTasksWithPriority,
  type DailyTask,
  type Priority,
} from './tasks.ts'

const task = (id: string, sort_order: number, priority: Priority = 'high'): DailyTask => ({
  id,
  title: id,
  priority,
  completed_at: null,
  sort_order,
})

test('tasks with the same priority are sorted by position, then by their order in the response', () => {
  const tasks = [task('b', 2), task('x', 0, 'low'), task('c', 2), task('a', 1)]
  expect(getTasksWithPriority('high', tasks).map(({ id }) => id)).toEqual(['a', 'b', 'c'])
})

test.each([
  ['a', 2, 'bcad', 'dragged down'],
  ['d', 1, 'adbc', 'dragged up'],
  ['a', 1, 'bacd', 'one position down'],
  ['b', 0, 'bacd', 'one position up'],
])('moving task %s to index %i gives %s: %s', (id, index, order) => {
  // In older lists, several tasks can have the same position. They must be movable, too.
  const group = Array.from('abcd', (name) => task(name, 1))
  const moved = group.find((other) => other.id === id)!
  const ids = getTaskIdsAfterMove(group, moved, index)
  expect(ids.join('')).toBe(order)
  const shown = getTasksWithPriority('high', applyTaskOrder([...group, task('x', 0, 'low')], ids))
  expect(shown.map((other) => other.id)).toEqual(ids)
})
