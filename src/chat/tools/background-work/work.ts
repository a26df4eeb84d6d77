import { createHttpClient } from '../../../lib/http.ts'
import { path } from '../../../lib/urls.ts'
import {
  type Fields,
  flag,
  id,
  isObjectWithFields,
  list,
  toArrayOrEmpty,
  optional,
  number,
  type Read,
  object,
  text,
  textId,
} from '../../../lib/read.ts'

/** A task that the service is working on for the user. */
const readTask = object({
  /** The kind of the task and a key, such as "research:7f3a". */
  id: textId,
  kind: text,
  name: (value: unknown) => text(value) || 'Background task',
  /** State of the task. "queued", "running" and "stopping" are active, any other state is final. */
  state: text,
  /** A sentence about the task's current step. */
  stage: text,
  /** Progress of the task's current step, in percent. Null if it's unknown. */
  percentage: (value: unknown) =>
    typeof value === 'number' ? Math.max(0, Math.min(100, Math.round(value))) : null,
  done: number,
  total: number,
  /** What `done` and `total` count, such as "invoices". */
  unit: text,
  elapsed_seconds: number,
  eta: optional(object({ seconds: number })),
  health: text,
  can_cancel: flag,
  can_dismiss: flag,
  /** The conversation that is notified when the task ends. */
  thread_id: optional(id),
})

export type BackgroundWorkItem = Read<typeof readTask>

const ACTIVE = ['queued', 'running', 'stopping']

export const isActiveWork = ({ state }: BackgroundWorkItem): boolean => ACTIVE.includes(state)

/** Updates a task. Fields that are missing in `changes` stay the same. */
export const applyTaskChanges = (item: BackgroundWorkItem, changes: Fields): BackgroundWorkItem =>
  readTask({ ...item, ...changes }) ?? item

const request = createHttpClient({
  base: '/api/background-work',
  errorMessageSources: [],
  fallbackMessage: '',
})

export async function loadBackgroundTasks(signal: AbortSignal): Promise<BackgroundWorkItem[]> {
  const { items } = await request('', { signal, read: object({ items: optional(list(readTask)) }) })
  if (!items) throw new Error('The response is missing the task list.')
  return items
}

/** Cancels or dismisses a task. Returns the task's new fields from the service. */
export async function cancelOrDismissTask(
  id: string,
  action: 'cancel' | 'dismiss',
): Promise<Fields> {
  const { item } = await request(path`/${id}/${action}`, {
    method: 'POST',
    json: {},
    treats404AsSuccess: true,
  })
  return isObjectWithFields(item) ? item : {}
}

export interface CancelAllResult {
  items: Fields[]
  /** Number of tasks that were asked to stop. */
  requested: number
  /** Whether some tasks couldn't be stopped, or have an unknown status. */
  isPartial: boolean
}

export async function cancelAllBackgroundTasks(): Promise<CancelAllResult> {
  const answer = await request('/cancel-all', { method: 'POST', json: {} })
  const { items, failed, unavailable, requested } = answer
  const areLists = [items, failed, unavailable].every(Array.isArray)
  if (!areLists || typeof requested !== 'number')
    throw new Error('The response is missing a field.')
  return {
    items: toArrayOrEmpty<unknown>(items).filter(isObjectWithFields),
    requested,
    isPartial: toArrayOrEmpty(failed).length + toArrayOrEmpty(unavailable).length > 0,
  }
}
