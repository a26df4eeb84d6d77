import { useState } from 'react'
import { usePoll } from '../../kit/data/index.ts'
import { loadReviewerProgress } from '../record/requests.ts'
import type { DoubleCheckReviewer, Id } from '../record/review.ts'
import { PROGRESS_MS, runSecondOpinion } from '../record/runSecondOpinion.ts'
import { usePendingWork } from '../record/usePendingWork.ts'

interface SecondOpinion {
  reviewers: readonly DoubleCheckReviewer[]
  /** Resolves when all reviewers have finished. */
  completion: Promise<unknown>
}

const pendingOpinions = new Map<Id, SecondOpinion>()

/** Asks other AI models for a second opinion on a review, and reloads the review afterwards. */
export function useSecondOpinion(reviewId: Id, reloadReview: () => Promise<unknown>) {
  const [reviewers, setReviewers] = useState<readonly DoubleCheckReviewer[]>([])
  const opinionWork = usePendingWork(reviewId, pendingOpinions, async (opinion) => {
    setReviewers(opinion.reviewers)
    await opinion.completion
    pendingOpinions.delete(reviewId)
    await reloadReview()
  })

  usePoll(
    async (signal) => {
      const progress = await loadReviewerProgress(reviewId, signal)
      if (progress && !signal.aborted) setReviewers(progress)
    },
    { everyMs: PROGRESS_MS, enabled: opinionWork.action.busy },
  )

  return {
    opinionAction: opinionWork.action,
    /** The AI models that were asked for a second opinion, each with the status of its review. */
    reviewers,
    /** Asks the given models for a second opinion. */
    runDoubleCheck(models: readonly { id: string; label: string }[]) {
      const modelIds = models.map(({ id }) => id)
      return opinionWork.start({
        reviewers: models.map(({ id, label }) => ({ id, name: label, status: '' })),
        completion: runSecondOpinion(reviewId, modelIds),
      })
    },
  }
}
