import { useState } from 'react'
import { useActionRunner, usePoll } from '../../kit/data/index.ts'
import { loadReviewerProgress } from '../record/requests.ts'
import type { DoubleCheckReviewer, Id } from '../record/review.ts'
import { PROGRESS_MS, runSecondOpinion } from '../record/runSecondOpinion.ts'
import { useResumePendingWork, useWaitForPendingWork } from '../record/usePendingWork.ts'

/**
 * A pending second opinion: its reviewers, and a promise that resolves when all of them have
 * finished.
 */
interface SecondOpinion {
  reviewers: readonly DoubleCheckReviewer[]
  completion: Promise<unknown>
}

const pendingOpinions = new Map<Id, SecondOpinion>()

/** Asks other AI models for a second opinion on a review, and reloads the review afterwards. */
export function useSecondOpinion(reviewId: Id, reloadReview: () => Promise<unknown>) {
  const opinionAction = useActionRunner()
  const [reviewers, setReviewers] = useState<readonly DoubleCheckReviewer[]>([])
  const waitForResult = useWaitForPendingWork(reviewId, pendingOpinions)
  const waitForOpinion = (opinion: SecondOpinion) =>
    opinionAction.run('second opinion', async () => {
      setReviewers(opinion.reviewers)
      await waitForResult(opinion.completion)
      pendingOpinions.delete(reviewId)
      await reloadReview()
    })
  useResumePendingWork(reviewId, pendingOpinions, waitForOpinion)

  usePoll(
    async (signal) => {
      const progress = await loadReviewerProgress(reviewId, signal)
      if (progress && !signal.aborted) setReviewers(progress)
    },
    { everyMs: PROGRESS_MS, enabled: opinionAction.busy },
  )

  return {
    opinionAction,
    /** The AI models that were asked for a second opinion, each with the status of its review. */
    reviewers,
    /** Asks the given models for a second opinion. */
    runDoubleCheck(models: readonly { id: string; label: string }[]) {
      const modelIds = models.map(({ id }) => id)
      const opinion = {
        reviewers: models.map(({ id, label }) => ({ id, name: label, status: '' })),
        completion: runSecondOpinion(reviewId, modelIds),
      }
      pendingOpinions.set(reviewId, opinion)
      return waitForOpinion(opinion)
    },
  }
}
