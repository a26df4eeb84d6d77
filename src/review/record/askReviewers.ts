import { isAway } from '../../lib/http.ts'
import { startPoll } from '../../lib/poll.ts'
import { doubleCheck, loadProgress } from './requests.ts'
import type { Id } from './review.ts'

export const PROGRESS_MS = 2500

/**
 * Has other models review a document too, and ends with the last of them. Some connections don't last
 * as long: when the answer is lost, the reviewers' progress tells how it goes on.
 */
export async function askReviewers(id: Id, models: readonly string[]): Promise<void> {
  try {
    await doubleCheck(id, models)
  } catch (failure) {
    const isOn = isAway(failure) && (await areAtWork(id).catch(() => false))
    if (!isOn) throw failure
    await untilTheyEnd(id, failure)
  }
}

async function areAtWork(id: Id, signal?: AbortSignal): Promise<boolean> {
  const reviewers = (await loadProgress(id, signal)) ?? []
  return reviewers.some(({ status }) => status !== 'completed' && status !== 'failed')
}

const untilTheyEnd = (id: Id, failure: unknown) =>
  new Promise<void>((resolve, reject) => {
    const stop = startPoll(
      async (signal) => {
        if (await areAtWork(id, signal)) return
        stop()
        resolve()
      },
      {
        everyMs: PROGRESS_MS,
        first: 'later',
        onLost() {
          stop()
          reject(failure)
        },
      },
    )
  })
