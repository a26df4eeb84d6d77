import { useRef, useState } from 'react'
import { usePagedList, useRecord, useRefreshOnFocus } from '../../kit/data/index.ts'
import { RequestError } from '../../lib/http.ts'
import { createIdempotentClient, isOutcomeUnknown } from '../../lib/retryIds.ts'
import { record, text } from '../../lib/read.ts'
import { goalsRequest, loadGoal, loadGoals, type GoalsPage } from './goals.ts'
import { readGoal, type Goal } from './records.ts'

/** Changes to a plan can affect the goals that it supports. */
export const GOAL_RESOURCES = ['goals', 'plans'] as const

const readActionResponse = record({ goal: readGoal, message: text })

const CREATING_ACTIONS = ['create', 'note', 'progress', 'add_step', 'source']

const once = createIdempotentClient(goalsRequest, 'client_request_id')

/** The goals with the selected status, the opened goal, and the functions that change them. */
export function useGoals(goalId: number | null) {
  const [status, setStatus] = useState('active')
  const list = usePagedList<GoalsPage>(
    ['goals', status],
    (_page, signal, before) => loadGoals(status, signal, before),
    { keepOld: true, reloadOn: GOAL_RESOURCES },
  )
  const [deletedId, setDeletedId] = useState<number | null>(null)
  const record = useRecord(['goal', goalId], (signal) => load(goalId ?? 0, signal), {
    enabled: goalId !== null,
    keepOld: true,
    reloadOn: GOAL_RESOURCES,
  })
  async function load(id: number, signal: AbortSignal): Promise<Goal> {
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
  // The list contains complete goals, so the opened one can be displayed immediately.
  const listedGoal = deletedId === goalId ? undefined : list.items.find(({ id }) => id === goalId)
  const goal = record.data?.id === goalId ? record.data : listedGoal

  const reload = () => Promise.all([list.reload(), ...(goalId === null ? [] : [record.reload()])])
  useRefreshOnFocus((isStillValid) =>
    Promise.all([
      list.refresh(isStillValid),
      ...(goalId === null ? [] : [record.refresh(isStillValid)]),
    ]),
  )

  async function send(action: string, fields: object, currentGoal?: Goal) {
    const data = { ...(currentGoal && { goal_id: currentGoal.id }), ...fields }
    const write = CREATING_ACTIONS.includes(action) ? once.add : once.set
    const answer = await write('/actions', {
      subject: currentGoal?.id,
      json: { action, data: { ...data, ...(currentGoal && { revision: currentGoal.revision }) } },
      identity: [action, data],
      read: readActionResponse,
    })
    // The response to a repeated request contains the goal as it was the first time, so keep the
    // newer version.
    const changed =
      currentGoal && currentGoal.revision > answer.goal.revision ? currentGoal : answer.goal
    list.change((pages) => {
      const others = pages.items.filter(({ id }) => id !== changed.id)
      const isShown =
        changed.status !== 'deleted' && (status === 'all' || status === changed.status)
      const items = isShown ? [changed, ...others] : others
      const total = pages.last.total + items.length - pages.items.length
      return { ...pages, items, last: { ...pages.last, total, end: items.length } }
    })
    return { ...answer, goal: changed }
  }

  /** Each write waits for the previous one, and uses the revision that it has created. */
  const lastWrite = useRef<Promise<unknown>>(Promise.resolve())
  function enqueue<Result>(write: (goal: Goal) => Promise<Result>): Promise<Result> {
    const turn = lastWrite.current.then(async () => write(await record.current()))
    // Without a response, the new revision is unknown, so load the goal. Another one may be open by
    // then.
    const reloadGoal = () => record.refresh(() => true).catch(() => {})
    lastWrite.current = turn.catch((failure) => isOutcomeUnknown(failure) && reloadGoal())
    return turn
  }

  return {
    status,
    setStatus,
    list,
    record,
    goal,
    reload,
    enqueue,
    /** If the goal was already created, changes it instead of creating another one. */
    create: (fields: object, createdGoal: Goal | null) =>
      createdGoal ? send('update', fields, createdGoal) : send('create', fields),
    sendAction: (action: string, fields: object = {}) =>
      enqueue(async (known) => {
        const answer = await send(action, fields, known)
        record.change(() => answer.goal)
        return answer.message
      }),
  }
}

/** The goal was permanently deleted, or the user has no access to it. */
const GONE_STATUSES = [403, 404, 410]

export type Goals = ReturnType<typeof useGoals>
