import { useEffect, useEffectEvent, useRef } from 'react'
import type { Id } from './review.ts'

/**
 * For slow and expensive work, such as a second opinion, that continues when the review is closed.
 * The caller adds the work to `pendingWork`, with the ID of the review, and removes it when the
 * result no longer has to be shown. If there is any when the review opens, `onResume` is called,
 * which has to wait for it again.
 */
export function usePendingWork<Work>(
  reviewId: Id,
  pendingWork: Map<Id, Work>,
  onResume: (work: Work) => void,
) {
  const isReviewOpen = useRef(false)
  const resumePendingWork = useEffectEvent(() => {
    const work = pendingWork.get(reviewId)
    if (work) onResume(work)
  })
  useEffect(() => {
    isReviewOpen.current = true
    resumePendingWork()
    return () => {
      isReviewOpen.current = false
    }
  }, [])

  return {
    /**
     * Waits for a result of the work. If it fails while the review is closed, the work stays in
     * `pendingWork`, so that the user sees the error when they open the review again.
     */
    async waitForResult<Result>(result: Promise<Result>): Promise<Result> {
      try {
        return await result
      } catch (failure) {
        if (isReviewOpen.current) pendingWork.delete(reviewId)
        throw failure
      }
    },
  }
}
