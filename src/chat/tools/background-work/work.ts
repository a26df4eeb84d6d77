import { createClient } from '../../../lib/http.ts'
import { path } from '../../../lib/urls.ts'
import { idOf, isFields, listOf, textOf, type Fields } from '../../../lib/read.ts'

/** A task that the service works on for the user. */
export interface BackgroundWorkItem {
  /** Its kind and a key: "research:7f3a". */
  id: string
  kind: string
  name: string
  /** "queued", "running" and "stopping" are active; any other state is an end. */
  state: string
  /** A sentence about the current step. */
  stage: string
  /** Of the current step; null while nobody knows. */
  percentage: number | null
  done: number
  total: number
  /** What is counted: "invoices". */
  unit: string
  elapsed_seconds: number
  eta: { seconds: number } | null
  health: string
  can_cancel: boolean
  can_dismiss: boolean
  /** The conversation that hears of its end. */
  thread_id: number | null
}

const ACTIVE = ['queued', 'running', 'stopping']

export const isActiveWork = ({ state }: BackgroundWorkItem): boolean => ACTIVE.includes(state)

/** Missing fields keep what is known of the task. */
export function readWork(fields: Fields, known?: BackgroundWorkItem): BackgroundWorkItem {
  const all: Fields = { ...known, ...fields }
  const { percentage, eta } = all
  return {
    id: textOf(all['id']),
    kind: textOf(all['kind']),
    name: textOf(all['name']) || 'Background task',
    state: textOf(all['state']),
    stage: textOf(all['stage']),
    percentage:
      typeof percentage === 'number' ? Math.max(0, Math.min(100, Math.round(percentage))) : null,
    done: Number(all['done']) || 0,
    total: Number(all['total']) || 0,
    unit: textOf(all['unit']),
    elapsed_seconds: Number(all['elapsed_seconds']) || 0,
    eta: isFields(eta) ? { seconds: Number(eta['seconds']) || 0 } : null,
    health: textOf(all['health']),
    can_cancel: all['can_cancel'] === true,
    can_dismiss: all['can_dismiss'] === true,
    thread_id: idOf(all['thread_id']),
  }
}

const request = createClient({ base: '/api/background-work', errors: [], fallback: '' })

export async function loadWork(signal: AbortSignal): Promise<BackgroundWorkItem[]> {
  const { items } = await request('', { signal })
  if (!Array.isArray(items)) throw new Error('An answer without the list.')
  return items.filter(isFields).map((item) => readWork(item))
}

/** What the service says about the task now. */
export async function changeWork(id: string, action: 'cancel' | 'dismiss'): Promise<Fields> {
  const { item } = await request(path`/${id}/${action}`, {
    method: 'POST',
    json: {},
    goneIsDone: true,
  })
  return isFields(item) ? item : {}
}

export interface CancelAllResult {
  items: Fields[]
  /** How many tasks were asked to stop. */
  requested: number
  /** Some could not be asked, or not even be looked at. */
  isPartial: boolean
}

export async function cancelAllWork(): Promise<CancelAllResult> {
  const answer = await request('/cancel-all', { method: 'POST', json: {} })
  const { items, failed, unavailable, requested } = answer
  const areLists = [items, failed, unavailable].every(Array.isArray)
  if (!areLists || typeof requested !== 'number') throw new Error('An answer without its lists.')
  return {
    items: listOf<unknown>(items).filter(isFields),
    requested,
    isPartial: listOf(failed).length + listOf(unavailable).length > 0,
  }
}
