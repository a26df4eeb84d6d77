import { useRef, useState } from 'react'
import { usePagedList, useRecord, useRefreshOnFocus } from '../../kit/data/index.ts'
import { RequestError } from '../../lib/http.ts'
import { createOnce, isUnanswered } from '../../lib/retryIds.ts'
import { record, text } from '../../lib/read.ts'
import { goalsRequest, loadGoal, loadGoals, type GoalsPage } from './goals.ts'
import { readGoal, type Goal } from './records.ts'

/** Changes to a plan can affect the goals that it supports. */
export const GOAL_NEWS = ['goals', 'plans'] as const

const readAnswer = record({ goal: readGoal, message: text })

const ADDING = ['create', 'note', 'progress', 'add_step', 'source']

const once = createOnce(goalsRequest, 'client_request_id')

/** The goals with the selected status, the opened goal, and the functions that change them. */
export function useGoals(goalId: number | null) {
  const [status, setStatus] = useState('active')
  const list = usePagedList<GoalsPage>(
    ['goals', status],
    (_page, signal, before) => loadGoals(status, signal, before),
    { keepOld: true, reloadOn: GOAL_NEWS },
  )
  const [goneId, setGoneId] = useState<number | null>(null)
  const record = useRecord(['goal', goalId], (signal) => load(goalId ?? 0, signal), {
    when: goalId !== null,
    keepOld: true,
    reloadOn: GOAL_NEWS,
  })
  async function load(id: number, signal: AbortSignal): Promise<Goal> {
    try {
      return await loadGoal(id, signal)
    } catch (failure) {
      if (failure instanceof RequestError && GONE.includes(failure.status)) {
        setGoneId(id)
        void list.reload()
      }
      throw failure
    }
  }
  // The list contains complete goals, so the opened one can be displayed immediately.
  const listed = goneId === goalId ? undefined : list.items.find(({ id }) => id === goalId)
  const goal = record.data?.id === goalId ? record.data : listed

  const reload = () => Promise.all([list.reload(), ...(goalId === null ? [] : [record.reload()])])
  useRefreshOnFocus((isStillValid) =>
    Promise.all([
      list.refresh(isStillValid),
      ...(goalId === null ? [] : [record.refresh(isStillValid)]),
    ]),
  )

  async function send(action: string, fields: object, known?: Goal) {
    const data = { ...(known && { goal_id: known.id }), ...fields }
    const write = ADDING.includes(action) ? once.add : once.set
    const answer = await write('/actions', {
      of: known?.id,
      json: { action, data: { ...data, ...(known && { revision: known.revision }) } },
      about: [action, data],
      read: readAnswer,
    })
    // The response to a repeated request contains the goal as it was the first time, so keep the
    // newer version.
    const changed = known && known.revision > answer.goal.revision ? known : answer.goal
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
  const last = useRef<Promise<unknown>>(Promise.resolve())
  function enqueue<Result>(write: (goal: Goal) => Promise<Result>): Promise<Result> {
    const turn = last.current.then(async () => write(await record.current()))
    // Without a response, the new revision is unknown, so load the goal. Another one may be open by
    // then.
    const readAnew = () => record.refresh(() => true).catch(() => {})
    last.current = turn.catch((failure) => isUnanswered(failure) && readAnew())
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
    create: (fields: object, made: Goal | null) =>
      made ? send('update', fields, made) : send('create', fields),
    act: (action: string, fields: object = {}) =>
      enqueue(async (known) => {
        const answer = await send(action, fields, known)
        record.change(() => answer.goal)
        return answer.message
      }),
  }
}

/** The goal was permanently deleted, or the user has no access to it. */
const GONE = [403, 404, 410]

export type Goals = ReturnType<typeof useGoals>
