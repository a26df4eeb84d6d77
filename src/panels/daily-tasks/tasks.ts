import { createHttpClient } from '../../lib/http.ts'
import { anyId, list, optional, number, oneOf, object, text, type Read } from '../../lib/read.ts'
import { createIdempotentClient } from '../../lib/retryIds.ts'
import { path } from '../../lib/urls.ts'

export type TaskId = number | string

const readTask = object({
  id: anyId,
  title: text,
  priority: oneOf('medium', 'high', 'low'),
  completed_at: optional(text),
  /** Position of the task among those with the same priority. */
  sort_order: number,
})

export type DailyTask = Read<typeof readTask>
export type Priority = DailyTask['priority']

export const isTaskDone = ({ completed_at }: DailyTask): boolean => Boolean(completed_at)

const readTasks = object({
  tasks: list(readTask),
  stats: object({ total: number, completed: number, pending: number }),
})

export type DailyTasks = Read<typeof readTasks>

export const NO_TASKS: DailyTasks = { tasks: [], stats: { total: 0, completed: 0, pending: 0 } }

/** Maximum length of a task's title. The service rejects longer ones. */
export const MAX_TITLE_LENGTH = 255

export const NEW_TASK: Pick<DailyTask, 'title' | 'priority'> = { title: '', priority: 'medium' }

export const PRIORITIES: { value: Priority; label: string; name: string }[] = [
  { value: 'high', label: 'High', name: 'High' },
  { value: 'medium', label: 'Med', name: 'Medium' },
  { value: 'low', label: 'Low', name: 'Low' },
]

/** The priorities with their full names, for menus that have space for them. */
export const NAMED_PRIORITIES = PRIORITIES.map(({ value, name }) => ({ value, label: name }))

const request = createHttpClient({
  base: '/api/daily-tasks',
  errorMessageSources: [],
  fallbackMessage: 'Daily Tasks could not be loaded. Please reopen this panel to try again.',
  unreachable: 'Quorvin could not reach Daily Tasks. Please check your connection and try again.',
})
const idempotentRequest = createIdempotentClient(request)

export const loadDailyTasks = (signal: AbortSignal) =>
  request('', { signal, read: readTasks, logPrefix: 'Failed to fetch tasks:' })

export const addDailyTask = ({ title, priority }: typeof NEW_TASK) =>
  idempotentRequest.create('', {
    json: { title: title.trim(), priority },
    fallbackMessage: 'Quorvin could not add that task. Please try again.',
    logPrefix: 'Failed to add task:',
  })

export const updateDailyTask = (id: TaskId, change: { title: string } | { priority: Priority }) =>
  request(path`/${id}`, {
    method: 'PATCH',
    json: change,
    errorMessageSources: ['error'],
    fallbackMessage: 'Quorvin could not update that task. Please try again.',
    logPrefix: 'Failed to update task:',
  })

/**
 * Marks a task as completed, or as open again. The request id prevents a retry after a lost
 * response from reverting the change.
 */
export const toggleDailyTask = ({ id, completed_at }: DailyTask) =>
  idempotentRequest.update(path`/${id}/toggle`, {
    method: 'PATCH',
    // Once the status has changed, the next click is a new request.
    identity: completed_at,
    fallbackMessage: 'Quorvin could not change that task. Please try again.',
    logPrefix: 'Failed to toggle task:',
  })

export const deleteDailyTask = (id: TaskId) =>
  request(path`/${id}`, {
    method: 'DELETE',
    fallbackMessage: 'Quorvin could not delete that task. Please try again.',
    logPrefix: 'Failed to delete task:',
  })

export const clearCompletedTasks = () =>
  request('/completed', {
    method: 'DELETE',
    fallbackMessage: 'Quorvin could not clear completed tasks. Please try again.',
    logPrefix: 'Failed to clear completed:',
  })

/**
 * Saves the order of all tasks with the same priority. `order` must also contain the completed
 * ones.
 */
export const saveTaskOrder = (order: TaskId[]) =>
  request('/reorder', {
    method: 'PUT',
    json: { order },
    fallbackMessage: 'Task order was not saved. Please try again.',
    logPrefix: 'Failed to reorder tasks:',
  })

/** Returns the tasks of one priority, in order. */
export const getTasksWithPriority = (priority: Priority, tasks: DailyTask[]): DailyTask[] =>
  tasks.filter((task) => task.priority === priority).toSorted((a, b) => a.sort_order - b.sort_order)

/**
 * Returns the ids of the tasks in `group` in their new order, after one of them was moved to
 * `newIndex`.
 */
export function getTaskIdsAfterMove(
  group: DailyTask[],
  moved: DailyTask,
  newIndex: number,
): TaskId[] {
  const remainingIds = group.filter((task) => task.id !== moved.id).map(({ id }) => id)
  return remainingIds.toSpliced(newIndex, 0, moved.id)
}

/**
 * Returns the tasks with new positions. `order` contains their ids in the new order. Tasks that it
 * doesn't contain keep their position.
 */
export const applyTaskOrder = (tasks: DailyTask[], order: TaskId[]): DailyTask[] =>
  tasks.map((task) =>
    order.includes(task.id) ? { ...task, sort_order: order.indexOf(task.id) } : task,
  )
