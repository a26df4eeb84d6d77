import { isServiceUnavailable } from '../../lib/http.ts'
import { waitUntilDone } from '../../lib/withRetries.ts'
import { createRetryIds } from '../../lib/retryIds.ts'
import { requestDoubleCheck, loadReviewerProgress } from './requests.ts'
import type { Id } from './review.ts'

export const PROGRESS_MS = 2500

const retryIds = createRetryIds({ key: 'qv_second_opinions' })

/**
 * Asks other models for a second opinion on a review, and resolves when all of them have finished.
 * If the connection is lost before that, polls their progress.
 */
export const askReviewers = (id: Id, models: readonly string[]): Promise<void> =>
  retryIds.add([id, models], (requestId) => requestOpinions(id, models, requestId))

async function requestOpinions(
  id: Id,
  models: readonly string[],
  requestId: string,
): Promise<void> {
  try {
    await requestDoubleCheck(id, models, requestId)
  } catch (failure) {
    const isStillRunning =
      isServiceUnavailable(failure) && (await areReviewersRunning(id).catch(() => false))
    if (!isStillRunning) throw failure
    // The reviewers are still working. Keep polling even if a progress request fails, because a new
    // second opinion would cost money again.
    const areDone = async () => !(await areReviewersRunning(id))
    await waitUntilDone(areDone, PROGRESS_MS, undefined, () => true).catch(() => {
      throw failure
    })
  }
}

async function areReviewersRunning(id: Id): Promise<boolean> {
  const reviewers = (await loadReviewerProgress(id)) ?? []
  return reviewers.some(({ status }) => status !== 'completed' && status !== 'failed')
}
