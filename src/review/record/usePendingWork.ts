import { useEffect, useEffectEvent, useRef } from 'react'
import type { Id } from './review.ts'

/**
 * Slow and expensive work, such as a second opinion, by the ID of its review. It continues when the
 * review is closed, and stays in this map until the user has seen the result or the error.
 */
type PendingWork<Work> = Map<Id, Work>

/**
 * Returns a function that waits for a result of the pending work. If that fails, it removes the
 * work, unless the review was closed: the error is then shown when the review opens again. After a
 * success, the caller has to remove the work.
 */
export function useWaitForPendingWork(reviewId: Id, pendingWork: PendingWork<unknown>) {
  const isReviewOpen = useRef(false)
  useEffect(() => {
    isReviewOpen.current = true
    return () => {
      isReviewOpen.current = false
    }
  }, [])
  return async <Result>(result: Promise<Result>): Promise<Result> => {
    try {
      return await result
    } catch (failure) {
      if (isReviewOpen.current) pendingWork.delete(reviewId)
      throw failure
    }
  }
}

/** Calls `resume` if there is pending work when the review opens. It has to wait for it again. */
export function useResumePendingWork<Work>(
  reviewId: Id,
  pendingWork: PendingWork<Work>,
  resume: (work: Work) => unknown,
): void {
  const resumePendingWork = useEffectEvent(() => {
    const work = pendingWork.get(reviewId)
    if (work) resume(work)
  })
  useEffect(() => resumePendingWork(), [])
}
