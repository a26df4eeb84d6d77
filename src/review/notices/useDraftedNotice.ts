import { useState } from 'react'
import { useActionRunner } from '../../kit/data/index.ts'
import { generateReviewNotice, type DraftedNotice } from '../record/requests.ts'
import type { Id, ReviewFinding } from '../record/review.ts'
import { usePendingWork } from '../record/usePendingWork.ts'

/** Also contains drafted notices until the user closes them, so that they are shown again. */
const pendingNotices = new Map<Id, Promise<DraftedNotice>>()

/** Drafts a notice to the other party of the reviewed document. */
export function useDraftedNotice(reviewId: Id, findings: readonly ReviewFinding[]) {
  const noticeAction = useActionRunner()
  const [draftedNotice, setDraftedNotice] = useState<DraftedNotice | null>(null)
  // If the review was closed while a notice was being drafted, wait for it again.
  const resumeWaiting = (notice: Promise<DraftedNotice>) => void waitForNotice(notice)
  const { waitForResult } = usePendingWork(reviewId, pendingNotices, resumeWaiting)

  function waitForNotice(notice: Promise<DraftedNotice>) {
    return noticeAction.run('notice', async () => {
      setDraftedNotice(null)
      setDraftedNotice(await waitForResult(notice))
    })
  }

  return {
    noticeAction,
    /** The last notice that was drafted. */
    draftedNotice,
    generateNotice(type: string) {
      const notice = generateReviewNotice(reviewId, type, findings)
      pendingNotices.set(reviewId, notice)
      return waitForNotice(notice)
    },
    clearNotice() {
      pendingNotices.delete(reviewId)
      setDraftedNotice(null)
    },
  }
}
