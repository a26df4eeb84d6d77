import { useState } from 'react'
import { generateReviewNotice, type DraftedNotice } from '../record/requests.ts'
import type { Id, ReviewFinding } from '../record/review.ts'
import { usePendingWork } from '../record/usePendingWork.ts'

/** The notice of each review, from the request until the user closes the notice. */
const unclosedNotices = new Map<Id, Promise<DraftedNotice>>()

/** Drafts a notice to the other party of the reviewed document. */
export function useDraftedNotice(reviewId: Id, findings: readonly ReviewFinding[]) {
  const [draftedNotice, setDraftedNotice] = useState<DraftedNotice | null>(null)
  const noticeWork = usePendingWork(reviewId, unclosedNotices, async (notice) => {
    setDraftedNotice(null)
    setDraftedNotice(await notice)
  })
  return {
    noticeAction: noticeWork.action,
    /** The last notice that was drafted. */
    draftedNotice,
    generateNotice: (type: string) =>
      noticeWork.start(generateReviewNotice(reviewId, type, findings)),
    clearNotice() {
      unclosedNotices.delete(reviewId)
      setDraftedNotice(null)
    },
  }
}
