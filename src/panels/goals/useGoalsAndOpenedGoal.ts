import { useRef, useState } from 'react'
import {
  usePagedList,
  useLoadRecord,
  useRefreshOnWindowFocus,
  type Loaded,
} from '../../kit/data/index.ts'
import { RequestError } from '../../lib/http.ts'
import { createIdempotentClient, isRequestOutcomeUnknown } from '../../lib/retryIds.ts'
import { object, text } from '../../lib/read.ts'
import { goalsRequest, loadGoal, loadGoals, type GoalsPage } from './goals.ts'
import { readGoal, type Goal } from './records.ts'

/**
 * Resources whose changes reload the goals. Plans are included, because the measured values of a
 * goal can come from the log of a plan.
 */
export const GOAL_RESOURCES = ['goals', 'plans'] as const

const readActionResponse = object({ goal: readGoal, message: text })

/** Actions that add something. Repeating them after a lost response must not add it twice. */
const CREATING_ACTIONS = ['create', 'note', 'progress', 'add_step', 'source']

const idempotentRequest = createIdempotentClient(goalsRequest, 'client_request_id')

/** The goals with the selected status, the opened goal, and functions that change them. */
export function useGoalsAndOpenedGoal(goalId: number | null) {
  const [status, setStatus] = useState('active')
  const list = usePagedList<GoalsPage>(
    ['goals', status],
    (_page, signal, before) => loadGoals(status, signal, before),
    { keepPreviousData: true, reloadOn: GOAL_RESOURCES },
  )
  const [deletedId, setDeletedId] = useState<number | null>(null)
  const loadedGoal = useLoadRecord(
    ['goal', goalId],
    (signal) => loadOpenedGoal(goalId ?? 0, signal),
    {
      enabled: goalId !== null,
      keepPreviousData: true,
      reloadOn: GOAL_RESOURCES,
    },
  )
  async function loadOpenedGoal(id: number, signal: AbortSignal): Promise<Goal> {
    try {
      return await loadGoal(id, signal)
    } catch (failure) {
      if (failure instanceof RequestError && GONE_STATUSES.includes(failure.status)) {
        setDeletedId(id)
        void list.reload()
      }
      throw failure
    }
  }
  // Until the opened goal has loaded, display it from the list, which contains complete goals.
  const listedGoal = deletedId === goalId ? undefined : list.items.find(({ id }) => id === goalId)
  const goal = loadedGoal.data?.id === goalId ? loadedGoal.data : listedGoal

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

  async function postGoalActionAndUpdateList(action: string, fields: object, currentGoal?: Goal) {
    const data = currentGoal ? { goal_id: currentGoal.id, ...fields } : fields
    const dataWithRevision = currentGoal ? { ...data, revision: currentGoal.revision } : data
    const send = CREATING_ACTIONS.includes(action)
      ? idempotentRequest.create
      : idempotentRequest.update
    const response = await send('/actions', {
      changedItem: currentGoal?.id,
      json: { action, data: dataWithRevision },
      // Leave out the revision. If the response is lost, the goal is reloaded and can have a new
      // revision, but trying again still has to repeat the same request.
      identity: [action, data],
      read: readActionResponse,
    })
    // If a request is repeated, the service returns its original response, whose goal can be older
    // than the current one.
    const latestGoal =
      currentGoal && currentGoal.revision > response.goal.revision ? currentGoal : response.goal
    updateGoalInList(latestGoal)
    return { ...response, goal: latestGoal }
  }

  const enqueueGoalWrite = useGoalWriteQueue(loadedGoal)

  return {
    status,
    setStatus,
    list,
    loadedGoal,
    goal,
    reload: reloadListAndOpenedGoal,
    enqueue: enqueueGoalWrite,
    /**
     * Creates a goal. If it was already created by an earlier save of the form, updates it instead.
     */
    createGoal: (fields: object, createdGoal: Goal | null) =>
      createdGoal
        ? postGoalActionAndUpdateList('update', fields, createdGoal)
        : postGoalActionAndUpdateList('create', fields),
    /** Sends a change of the opened goal once earlier changes are saved. */
    enqueueAction: (action: string, fields: object = {}) =>
      enqueueGoalWrite(async (currentGoal) => {
        const response = await postGoalActionAndUpdateList(action, fields, currentGoal)
        loadedGoal.setData(() => response.goal)
        return response.message
      }),
  }
}

/**
 * Returns a function that sends changes of the opened goal one after the other. Each request needs
 * the revision number that the previous one has created.
 */
function useGoalWriteQueue(loadedGoal: Loaded<Goal>) {
  const lastWrite = useRef<Promise<unknown>>(Promise.resolve())

  return function enqueueGoalWrite<Result>(
    write: (goal: Goal) => Promise<Result>,
  ): Promise<Result> {
    const pendingWrite = lastWrite.current.then(async () => write(await loadedGoal.waitForData()))
    // If the response is lost, the new revision is unknown, so reload the goal. `refresh` does this
    // even if another goal was opened in the meantime.
    const reloadGoal = () => loadedGoal.refreshInBackground().catch(() => {})
    lastWrite.current = pendingWrite.catch(
      (failure) => isRequestOutcomeUnknown(failure) && reloadGoal(),
    )
    return pendingWrite
  }
}

/**
 * HTTP statuses that mean that the goal was permanently deleted, or that the user has no access to
 * it.
 */
const GONE_STATUSES = [403, 404, 410]

export type Goals = ReturnType<typeof useGoalsAndOpenedGoal>
