import { useState } from 'react'
import { useActionRunner } from '../../kit/data/index.ts'
import { generateReviewNotice, type DraftedNotice } from '../record/requests.ts'
import type { Id, ReviewFinding } from '../record/review.ts'
import { useResumePendingWork, useWaitForPendingWork } from '../record/usePendingWork.ts'

/** Also contains drafted notices until the user closes them, so that they are shown again. */
const pendingNotices = new Map<Id, Promise<DraftedNotice>>()

/** Drafts a notice to the other party of the reviewed document. */
export function useDraftedNotice(reviewId: Id, findings: readonly ReviewFinding[]) {
  const noticeAction = useActionRunner()
  const [draftedNotice, setDraftedNotice] = useState<DraftedNotice | null>(null)
  const waitForResult = useWaitForPendingWork(reviewId, pendingNotices)
  const showNoticeWhenDrafted = (notice: Promise<DraftedNotice>) =>
    noticeAction.run('notice', async () => {
      setDraftedNotice(null)
      setDraftedNotice(await waitForResult(notice))
    })
  useResumePendingWork(reviewId, pendingNotices, showNoticeWhenDrafted)

  return {
    noticeAction,
    /** The last notice that was drafted. */
    draftedNotice,
    generateNotice(type: string) {
      const notice = generateReviewNotice(reviewId, type, findings)
      pendingNotices.set(reviewId, notice)
      return showNoticeWhenDrafted(notice)
    },
    clearNotice() {
      pendingNotices.delete(reviewId)
      setDraftedNotice(null)
    },
  }
}
