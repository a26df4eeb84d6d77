import { isServiceUnavailableError } from '../../lib/http.ts'
import { pollUntilDone } from '../../lib/retryTemporaryFailures.ts'
import { createRetryIdStore } from '../../lib/retryIds.ts'
import { requestSecondOpinion, loadReviewerProgress } from './requests.ts'
import type { Id } from './review.ts'

export const PROGRESS_MS = 2500

const retryIds = createRetryIdStore({ storageKey: 'qv_second_opinions' })

/**
 * Asks other models for a second opinion on a review, and resolves when all of them have finished.
 * If the connection is lost before that, polls their progress.
 */
export const runSecondOpinion = (reviewId: Id, models: readonly string[]): Promise<void> =>
  retryIds.sendCreation([reviewId, models], (requestId) =>
    requestOpinionAndWait(reviewId, models, requestId),
  )

async function requestOpinionAndWait(
  reviewId: Id,
  models: readonly string[],
  requestId: string,
): Promise<void> {
  try {
    await requestSecondOpinion(reviewId, models, requestId)
  } catch (failure) {
    const isStillRunning =
      isServiceUnavailableError(failure) && (await areReviewersRunning(reviewId).catch(() => false))
    if (!isStillRunning) throw failure
    // The request has failed, but the reviewers are still working. Keep polling even if a progress
    // request fails, too, because starting a new second opinion would cost money again.
    const areReviewersDone = async () => !(await areReviewersRunning(reviewId))
    const isRetryable = () => true
    await pollUntilDone(areReviewersDone, PROGRESS_MS, undefined, isRetryable).catch(() => {
      throw failure
    })
  }
}

async function areReviewersRunning(reviewId: Id): Promise<boolean> {
  const reviewers = (await loadReviewerProgress(reviewId)) ?? []
  return reviewers.some(({ status }) => status !== 'completed' && status !== 'failed')
}
