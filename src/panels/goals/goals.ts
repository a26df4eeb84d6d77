/*
 * Sends the read requests for goals and turns the responses into typed records. The functions
 * share one client, `goalsRequest`, which `postGoalAction` also uses for changes. Lists are loaded
 * page by page: the caller hands back the previous page, and the offset or source hash in it
 * determines what is requested next. No page is remembered here.
 */
import { createHttpClient } from '../../lib/http.ts'
import { flag, list, number, object, text, textId, withDefault } from '../../lib/read.ts'
import { path } from '../../lib/urls.ts'
import { readProgressHistory, type ProgressHistory } from './progress/records.ts'
import { readGoal, type Goal } from './records.ts'

export const goalsRequest = createHttpClient({
  base: '/api/goals',
  sendsXhrHeader: true,
  errorMessageSources: ['message'],
  fallbackMessage: 'Could not complete that request. Please refresh and try again.',
  unreadable: 'Please sign in again or retry the request.',
})

/**
 * `enabled` and `storage_ready` default to true, so a response that leaves them out is treated as
 * a normal list.
 */
const readGoals = object({
  goals: list(readGoal),
  more: flag,
  total: number,
  enabled: withDefault(flag, true),
  storage_ready: withDefault(flag, true),
})

export interface GoalsPage {
  items: Goal[]
  hasMore: boolean
  total: number
  /**
   * Number of goals loaded up to and including this page, which is where the next page starts.
   */
  nextOffset: number
  isEnabled: boolean
}

/**
 * Loads the first page, or the one after `previousPage`. That page must have been loaded with the
 * same `status`, because its offset counts the goals of that filter.
 */
export async function loadGoals(
  status: string,
  signal: AbortSignal,
  previousPage?: GoalsPage,
): Promise<GoalsPage> {
  const offset = previousPage?.nextOffset ?? 0
  const response = await goalsRequest('', { query: { status, offset }, signal, read: readGoals })
  // Throwing makes the load fail with this message; otherwise the user could see an empty list and
  // think there are no goals.
  if (!response.storage_ready)
    throw new Error('Goals is being prepared. Please try again after installation is complete.')
  // If the offset was 20 and 15 goals arrive, `nextOffset` is 35.
  return {
    items: response.goals,
    hasMore: response.more,
    total: response.total,
    nextOffset: offset + response.goals.length,
    isEnabled: response.enabled,
  }
}

export async function loadGoal(id: number, signal?: AbortSignal) {
  const { goal } = await goalsRequest(path`/${id}`, { signal, read: object({ goal: readGoal }) })
  return goal
}

/** Loads the newest entries, or those that follow the `previousPage`. */
export const loadGoalProgressHistory = (
  goalId: number,
  { signal, previousPage }: { signal?: AbortSignal; previousPage?: ProgressHistory },
) =>
  goalsRequest(path`/${goalId}/progress`, {
    signal,
    read: readProgressHistory,
    ...(previousPage && {
      query: { offset: previousPage.next_offset, source_hash: previousPage.source_hash },
    }),
  })

/** A record that can be linked to a goal, such as a plan, a reminder or the log of a plan. */
const readLinkableRecord = object({
  id: textId,
  title: text,
  entry_count: number,
  relationship: text,
})

/**
 * `kind` selects what is listed. With 'goals_for_plan', for example, the items are goals and
 * `planId` is the plan they support.
 */
export async function loadLinkableRecords(
  kind: string,
  planId?: number | string,
  signal?: AbortSignal,
) {
  const { items } = await goalsRequest('/choices', {
    query: { kind, plan_id: planId },
    signal,
    read: object({ items: list(readLinkableRecord) }),
  })
  return items
}

/** Status filters for the list of goals, with the values that the service expects. */
export const GOAL_FILTERS = [
  { value: 'active', label: 'Active' },
  { value: 'paused', label: 'Paused' },
  { value: 'completed', label: 'Completed' },
  { value: 'archived', label: 'Archived' },
  { value: 'all', label: 'All' },
]
