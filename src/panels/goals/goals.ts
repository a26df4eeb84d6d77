import { createClient } from '../../lib/http.ts'
import { path } from '../../lib/urls.ts'
import { recordsOf, textOf } from '../../lib/read.ts'
import { number, readGoal, readHistory, type Goal, type GoalHistory } from './records.ts'

export const goalsRequest = createClient({
  base: '/api/goals',
  xhr: true,
  errors: ['message'],
  fallback: 'Could not complete that request. Please refresh and try again.',
  unreadable: 'Please sign in again or retry the request.',
})

export interface GoalsPage {
  items: Goal[]
  hasMore: boolean
  total: number
  /** Where the next page begins. */
  end: number
  isEnabled: boolean
}

export async function loadGoals(
  status: string,
  signal: AbortSignal,
  before?: GoalsPage,
): Promise<GoalsPage> {
  const offset = before?.end ?? 0
  const answer = await goalsRequest('', { query: { status, offset }, signal })
  if (answer['storage_ready'] === false)
    throw new Error('Goals is being prepared. Please try again after installation is complete.')
  const items = recordsOf(answer['goals']).map(readGoal)
  return {
    items,
    hasMore: Boolean(answer['more']),
    total: number(answer['total']) ?? 0,
    end: offset + items.length,
    isEnabled: answer['enabled'] !== false,
  }
}

export const loadGoal = async (id: number, signal?: AbortSignal): Promise<Goal> =>
  readGoal((await goalsRequest(path`/${id}`, { signal }))['goal'])

export const loadProgress = async (
  id: number,
  signal: AbortSignal,
  before?: GoalHistory,
): Promise<GoalHistory> =>
  readHistory(
    await goalsRequest(path`/${id}/progress`, {
      signal,
      ...(before && { query: { offset: before.next_offset, source_hash: before.source_hash } }),
    }),
  )

/** Something that can be linked: a record, or the log of a plan. */
export interface GoalChoice {
  id: string
  title: string
  entry_count: number
  relationship: string
}

export async function loadChoices(
  kind: string,
  planId?: number | string,
  signal?: AbortSignal,
): Promise<GoalChoice[]> {
  const { items } = await goalsRequest('/choices', { query: { kind, plan_id: planId }, signal })
  return recordsOf(items).map((item) => ({
    id: textOf(item['id']),
    title: textOf(item['title']),
    entry_count: number(item['entry_count']) ?? 0,
    relationship: textOf(item['relationship']),
  }))
}

/** The words of the service, in the list where a goal stands. */
export const GOAL_FILTERS = [
  { value: 'active', label: 'Active' },
  { value: 'paused', label: 'Paused' },
  { value: 'completed', label: 'Completed' },
  { value: 'archived', label: 'Archived' },
  { value: 'all', label: 'All' },
]
