import { useEffect, useEffectEvent, useRef } from 'react'
import { useActionRunner } from '../../kit/data/index.ts'
import type { Id } from './review.ts'

/**
 * Runs slow and expensive work for a review, such as a second opinion. The work continues when the
 * review is closed. If the review opens again, `showResult` is called again for the same work:
 *
 *     start(notice)         shows the notice once it has been drafted
 *     the review closes     the notice stays in `pendingWork`
 *     the review opens      shows the same notice
 *
 * `showResult` has to wait for the result, and may reject. `pendingWork` outlives the review, and
 * contains the work of each review that still has to be shown.
 */
export function usePendingWork<Work>(
  reviewId: Id,
  pendingWork: Map<Id, Work>,
  showResult: (work: Work) => Promise<unknown>,
) {
  const action = useActionRunner()
  const isReviewOpen = useRef(false)
  const showResultOrError = (work: Work) =>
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
    if (work) void showResultOrError(work)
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
      return showResultOrError(work)
    },
  }
}
