import { useRef } from 'react'
import type { Loaded } from '../../kit/data/index.ts'
import { isRequestOutcomeUnknown } from '../../lib/retryIds.ts'
import type { Goal } from './records.ts'

/**
 * Returns a function that sends changes of the opened goal one after the other. Each request needs
 * the revision number that the previous one has created.
 */
export function useGoalChangeQueue(loadedGoal: Loaded<Goal>) {
  const lastChange = useRef<Promise<unknown>>(Promise.resolve())

  return function runAfterEarlierChanges<Result>(
    sendChange: (latestGoal: Goal) => Promise<Result>,
  ): Promise<Result> {
    const change = lastChange.current.then(async () => sendChange(await loadedGoal.waitForData()))
    lastChange.current = change.catch(async (failure) => {
      // The request may have created a revision that isn't known here, so reload the goal.
      if (isRequestOutcomeUnknown(failure)) await reloadGoal()
    })
    return change
  }

  /** Unlike `reload`, this also works if another goal was opened in the meantime. */
  function reloadGoal() {
    return loadedGoal.refreshInBackground().catch(() => {})
  }
}
