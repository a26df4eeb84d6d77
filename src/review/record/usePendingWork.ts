import { useEffect, useEffectEvent, useRef } from 'react'
import type { Id } from './review.ts'

/**
 * Slow and expensive work, such as a second opinion, continues when its review is closed. It is kept
 * in a map by the ID of the review until the user has seen its result or its error.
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

/** If there is pending work when the review opens, calls `resume`, which has to wait for it again. */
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
