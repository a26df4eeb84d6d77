/*
 * Checks the task list through its HTTP routes, in a new world for each test that starts with the
 * sample tasks.
 */
import { expect, test } from 'vitest'
import { sendRequest } from '../../world/sendRequest.ts'
import { createWorld } from '../../world/world.ts'
import dailyTasks from './tasks.ts'

test('tasks keep their manual order, and new ones go to the end of their priority group', async () => {
  const world = createWorld([dailyTasks])
  const table = world.use(dailyTasks)
  const titles = () =>
    table
      .all()
      .filter(({ priority }) => priority === 'high')
      .map(({ title }) => title)
  // The table is sorted by priority, so the first two tasks are the high-priority samples.
  const [call, papers] = table.all()
  await sendRequest(world, 'PUT /api/daily-tasks/reorder', { order: [papers!.id, call!.id] })
  await sendRequest(world, 'POST /api/daily-tasks', { title: 'Order paint', priority: 'high' })
  const moved = table.all().find(({ priority }) => priority === 'low')!
  // Changing the priority gives the task a new place, so it comes after the task that was just
  // added.
  await sendRequest(world, `PATCH /api/daily-tasks/${moved.id}`, { priority: 'high' })
  expect(titles()).toEqual([papers!.title, call!.title, 'Order paint', moved.title])
})

test('task counts change when tasks are checked off and cleared', async () => {
  const world = createWorld([dailyTasks])
  const [first] = world.use(dailyTasks).all()
  await sendRequest(world, `PATCH /api/daily-tasks/${first!.id}/toggle`)
  const stats = async () => (await sendRequest(world, 'GET /api/daily-tasks')).body['stats']
  // Two of the seven sample tasks start out completed, and the toggle adds a third. Clearing those
  // three leaves the four pending ones.
  expect(await stats()).toEqual({ total: 7, completed: 3, pending: 4 })
  await sendRequest(world, 'DELETE /api/daily-tasks/completed')
  expect(await stats()).toEqual({ total: 4, completed: 0, pending: 4 })
})
