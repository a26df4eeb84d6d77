import { useEffect, useEffectEvent, useRef } from 'react'
import { useActionRunner } from '../../kit/data/index.ts'
import type { Id } from './review.ts'

/**
 * Shows the result of slow and expensive work for a review, such as a second opinion. The work
 * continues when the review is closed, and stays in `pendingWork`, which outlives the review:
 *
 *     the user requests a notice              start(notice) calls showResult(notice)
 *     the user closes and opens the review    calls showResult(notice) again, with the same notice
 *
 * `Work` contains the promise of the result. `showResult` has to wait for it. After a success, the
 * caller removes the work from `pendingWork` as soon as the result doesn't have to be shown again.
 */
export function usePendingWork<Work>(
  reviewId: Id,
  pendingWork: Map<Id, Work>,
  showResult: (work: Work) => Promise<unknown>,
) {
  const action = useActionRunner()
  const isReviewOpen = useRef(false)
  const waitForResult = (work: Work) =>
    action.run('wait', async () => {
      try {
        await showResult(work)
      } catch (failure) {
        // If the review was closed, keep the work, so that the error is shown when it opens again.
        if (isReviewOpen.current) pendingWork.delete(reviewId)
        throw failure
      }
    })

  const resumePendingWork = useEffectEvent(() => {
    const work = pendingWork.get(reviewId)
    if (work) void waitForResult(work)
  })
  useEffect(() => {
    isReviewOpen.current = true
    resumePendingWork()
    return () => {
      isReviewOpen.current = false
    }
  }, [])

  return {
    action,
    start(work: Work) {
      pendingWork.set(reviewId, work)
      return waitForResult(work)
    },
  }
}
