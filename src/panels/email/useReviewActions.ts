import { useActionRunner, useStableCallback } from '../../kit/data/index.ts'
import type { OwnHost } from '../../kit/panels/index.ts'
import { confirmAction, useToast } from '../../kit/ui/index.ts'
import type { StartedCheck } from './check/check.ts'
import {
  cancelAllEmailReviews,
  DELETE_QUESTION,
  getReviewActionKey,
  notifyChatOfReviewStart,
  performEmailReviewAction,
  removesReview,
  SUCCESS_MESSAGES,
  type EmailReviewRun,
  type ReviewAction,
} from './reviews.ts'
import { useRequestQueue } from './useRequestQueue.ts'
import type { ReviewList } from './useReviewList.ts'

export type ReviewActions = ReturnType<typeof useReviewActions>

interface ReviewActionOptions {
  host: OwnHost<'email_inbox'>
  /** The review whose report is open. Null if the panel shows the list. */
  openReviewUuid: string | null
  threadId: number | null
  reviewList: ReviewList
  /** Reloads the open report, if there is one. */
  reloadReport: () => Promise<unknown> | undefined
  /** Asks the user about unsaved input in the open report, and then calls `onConfirm`. */
  confirmLeavingReport: (onConfirm: () => void) => void
}

/** What the user can do with email reviews, and what the panel shows afterwards. */
export function useReviewActions({
  host,
  openReviewUuid,
  threadId,
  reviewList,
  reloadReport,
  confirmLeavingReport,
}: ReviewActionOptions) {
  const { load } = reviewList
  const action = useActionRunner()
  const queueRequest = useRequestQueue()
  const toast = useToast()
  const refresh = useStableCallback(() => Promise.all([load.reload(), reloadReport()]))
  const showReviewList = () => host.changeTarget({ runUuid: null })

  const getLatestOpenReviewUuid = useStableCallback(() => openReviewUuid)
  /**
   * Returns whether the user has opened another report, or the list, since the action started. A
   * late response must not navigate then. `openReviewUuid` is the review that was open at the start,
   * because an action continues with the values of the render in which it started.
   */
  const hasUserNavigated = () => getLatestOpenReviewUuid() !== openReviewUuid

  const runReviewAction = (review: EmailReviewRun, actionName: ReviewAction) => {
    if (actionName === 'delete' && !confirmAction(DELETE_QUESTION)) return
    const actionKey = getReviewActionKey(actionName, review.uuid)
    const startAction = () =>
      void action.run(actionKey, review.account_label, () => performAction(review, actionName))
    // Removing the open review closes its report, so ask about unsaved input before the request.
    const isReviewOpen = review.uuid === openReviewUuid
    if (isReviewOpen && removesReview(actionName)) confirmLeavingReport(startAction)
    else startAction()
  }

  const performAction = async (review: EmailReviewRun, actionName: ReviewAction) => {
    const { uuid: newReviewUuid } = await queueRequest(() =>
      performEmailReviewAction(review.uuid, actionName, threadId),
    )
    toast(SUCCESS_MESSAGES[actionName])
    if (actionName === 'retry') notifyChatOfReviewStart(threadId)

    if (actionName === 'retry' && newReviewUuid) return showNewReview(newReviewUuid)
    // A canceled review stays open. All other actions lead to the list. This includes a retry whose
    // response doesn't name the new review, because the list contains it.
    const closesReport = review.uuid === openReviewUuid && actionName !== 'cancel'
    return closesReport ? closeReport() : refresh()
  }

  /** Opens the report of a review that was just started, and asks about unsaved input first. */
  const showNewReview = async (newReviewUuid: string) => {
    if (hasUserNavigated()) return refresh()
    reviewList.clearFilters()
    if (newReviewUuid === openReviewUuid) return refresh()
    return confirmLeavingReport(() => host.changeTarget({ runUuid: newReviewUuid }))
  }

  /** Shows the list instead of the open report. */
  const closeReport = async () => {
    if (hasUserNavigated()) return refresh()
    showReviewList()
    return load.reload()
  }

  return {
    action,
    refresh,
    showReviewList,
    runReviewAction,
    cancelAllReviews: () =>
      void action.run('all', 'Email reports', async () => {
        await cancelAllEmailReviews(threadId)
        toast(SUCCESS_MESSAGES.cancel)
        await refresh()
      }),
    handleCheckStarted({ uuid, created }: StartedCheck) {
      notifyChatOfReviewStart(threadId)
      toast(created ? 'Review queued.' : 'This check is already in progress.')
      void showNewReview(uuid)
    },
    handleOpenReviewDeleted() {
      action.clearError()
      toast('This review has been deleted.', 'warning')
      showReviewList()
    },
  }
}
