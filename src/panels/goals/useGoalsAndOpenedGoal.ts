import { useState } from 'react'
import { usePagedList, useLoadRecord, useRefreshOnWindowFocus } from '../../kit/data/index.ts'
import { RequestError } from '../../lib/http.ts'
import { loadGoal, loadGoals, type GoalsPage } from './goals.ts'
import { postGoalAction } from './postGoalAction.ts'
import type { Goal } from './records.ts'
import { useGoalChangeQueue } from './useGoalChangeQueue.ts'

/**
 * Resources whose changes reload the goals. Plans are included, because the measured values of a
 * goal can come from the log of a plan.
 */
export const GOAL_RESOURCES = ['goals', 'plans'] as const

/** The goals with the selected status, the opened goal, and functions that change them. */
export function useGoalsAndOpenedGoal(goalId: number | null) {
  const [status, setStatus] = useState('active')
  const list = usePagedList<GoalsPage>(
    ['goals', status],
    (_page, signal, before) => loadGoals(status, signal, before),
    { keepPreviousData: true, reloadOn: GOAL_RESOURCES },
  )
  const { loadedGoal, goal } = useLoadGoal(goalId, list)

  const reloadListAndOpenedGoal = () =>
    Promise.all([list.reload(), goalId !== null && loadedGoal.reload()])
  useRefreshOnWindowFocus((isStillValid) =>
    Promise.all([
      list.refreshInBackground(isStillValid),
      goalId !== null && loadedGoal.refreshInBackground(isStillValid),
    ]),
  )

  /**
   * Moves a new or changed goal to the top of the list, or removes it if it doesn't have the
   * selected status.
   */
  function updateGoalInList(changedGoal: Goal) {
    list.setData((pages) => {
      const otherGoals = pages.items.filter(({ id }) => id !== changedGoal.id)
      const isListed =
        changedGoal.status !== 'deleted' && (status === 'all' || status === changedGoal.status)
      const items = isListed ? [changedGoal, ...otherGoals] : otherGoals
      const total = pages.lastResponse.total + items.length - pages.items.length
      return {
        ...pages,
        items,
        lastResponse: { ...pages.lastResponse, total, nextOffset: items.length },
      }
    })
  }

  /** Sends an action, such as "add_step", and displays the changed goal in the list. */
  async function postActionAndUpdateList(action: string, fields: object, currentGoal?: Goal) {
    const response = await postGoalAction(action, fields, currentGoal)
    updateGoalInList(response.goal)
    return response
  }

  const runAfterEarlierChanges = useGoalChangeQueue(loadedGoal)

  return {
    status,
    setStatus,
    list,
    loadedGoal,
    goal,
    reload: reloadListAndOpenedGoal,
    /**
     * Creates a goal. If it was already created by an earlier save of the form, updates it instead.
     */
    createGoal: (fields: object, createdGoal: Goal | null) =>
      createdGoal
        ? postActionAndUpdateList('update', fields, createdGoal)
        : postActionAndUpdateList('create', fields),
    /** Sends an action that changes the opened goal, and returns the service's message. */
    sendGoalAction: (action: string, fields: object = {}) =>
      runAfterEarlierChanges(async (latestGoal) => {
        const response = await postActionAndUpdateList(action, fields, latestGoal)
        loadedGoal.setData(() => response.goal)
        return response.message
      }),
    /** For changes of the opened goal that aren't actions. */
    runAfterEarlierChanges,
  }
}

/** Loads the opened goal. Until it has loaded, `goal` is taken from the list. */
function useLoadGoal(
  goalId: number | null,
  list: { items: readonly Goal[]; reload: () => Promise<unknown> },
) {
  const [deletedId, setDeletedId] = useState<number | null>(null)
  const loadedGoal = useLoadRecord(
    ['goal', goalId],
    (signal) => loadGoal(goalId ?? 0, signal).catch(handleFailure),
    {
      enabled: goalId !== null,
      keepPreviousData: true,
      reloadOn: GOAL_RESOURCES,
    },
  )
  /** If the goal was deleted, also removes it from the list. */
  function handleFailure(failure: unknown): never {
    if (failure instanceof RequestError && GONE_STATUSES.includes(failure.status)) {
      setDeletedId(goalId)
      void list.reload()
    }
    throw failure
  }
  const listedGoal = deletedId === goalId ? undefined : list.items.find(({ id }) => id === goalId)
  return { loadedGoal, goal: loadedGoal.data?.id === goalId ? loadedGoal.data : listedGoal }
}

/**
 * HTTP statuses that mean that the goal was permanently deleted, or that the user has no access to
 * it.
 */
const GONE_STATUSES = [403, 404, 410]

export type Goals = ReturnType<typeof useGoalsAndOpenedGoal>
