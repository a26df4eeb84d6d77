import { useState } from 'react'
import { useActionRunner, usePoll } from '../../kit/data/index.ts'
import { askAiReviewers, PROGRESS_MS } from '../record/askAiReviewers.ts'
import { loadReviewerProgress } from '../record/requests.ts'
import type { DoubleCheckReviewer, Id } from '../record/review.ts'
import { usePendingWork } from '../record/usePendingWork.ts'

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
  // If the review was closed while a second opinion was pending, wait for it again.
  const resumeWaiting = (opinion: SecondOpinion) => void waitForOpinion(opinion)
  const { waitForResult } = usePendingWork(reviewId, pendingOpinions, resumeWaiting)
  usePoll(
    async (signal) => {
      const progress = await loadReviewerProgress(reviewId, signal)
      if (progress && !signal.aborted) setReviewers(progress)
    },
    { everyMs: PROGRESS_MS, enabled: opinionAction.busy },
  )

  function waitForOpinion({ reviewers: pendingReviewers, completion }: SecondOpinion) {
    return opinionAction.run('check', async () => {
      setReviewers(pendingReviewers)
      await waitForResult(completion)
      pendingOpinions.delete(reviewId)
      await reloadReview()
    })
  }

  return {
    opinionAction,
    /** The AI models that were asked for a second opinion, each with the status of its review. */
    reviewers,
    runDoubleCheck(models: readonly { id: string; label: string }[]) {
      const opinion = {
        reviewers: models.map((model) => ({ id: model.id, name: model.label, status: '' })),
        completion: askAiReviewers(
          reviewId,
          models.map((model) => model.id),
        ),
      }
      pendingOpinions.set(reviewId, opinion)
      return waitForOpinion(opinion)
    },
  }
}
