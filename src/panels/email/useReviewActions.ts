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

  /** Returns the review that is open now, even if it's called after a request. */
  const getOpenReviewUuid = useStableCallback(() => openReviewUuid)

  function runReviewAction(review: EmailReviewRun, actionName: ReviewAction) {
    if (actionName === 'delete' && !confirmAction(DELETE_QUESTION)) return
    const openReviewAtStart = openReviewUuid
    const isReviewOpen = review.uuid === openReviewAtStart

    const startAction = () =>
      void action.run(
        getReviewActionKey(actionName, review.uuid),
        review.account_label,
        async () => {
          const newReviewUuid = await sendReviewAction(review, actionName)
          const hasUserNavigated = getOpenReviewUuid() !== openReviewAtStart
          if (hasUserNavigated) return refresh()
          if (actionName === 'retry' && newReviewUuid) return openNewReview(newReviewUuid)
          // A canceled review stays open. All other actions lead to the list. This includes a retry
          // whose response doesn't name the new review, because the list contains it.
          if (isReviewOpen && actionName !== 'cancel') return closeReport()
          return refresh()
        },
      )

    // Removing the open review closes its report, so ask about unsaved input before the request.
    if (isReviewOpen && removesReview(actionName)) confirmLeavingReport(startAction)
    else startAction()
  }

  /** Returns the uuid of the new review if the action has started one. */
  async function sendReviewAction(review: EmailReviewRun, actionName: ReviewAction) {
    const { uuid: newReviewUuid } = await queueRequest(() =>
      performEmailReviewAction(review.uuid, actionName, threadId),
    )
    toast(SUCCESS_MESSAGES[actionName])
    if (actionName === 'retry') notifyChatOfReviewStart(threadId)
    return newReviewUuid
  }

  /** Opens the report of a review that was just started, and asks about unsaved input first. */
  async function openNewReview(newReviewUuid: string) {
    reviewList.clearFilters()
    if (newReviewUuid === getOpenReviewUuid()) return refresh()
    return confirmLeavingReport(() => host.changeTarget({ runUuid: newReviewUuid }))
  }

  /** Shows the list instead of the open report. */
  function closeReport() {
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
      // Checks are started from the list. Stay where the user is if they have opened a report since.
      const isListOpen = getOpenReviewUuid() === null
      void (isListOpen ? openNewReview(uuid) : refresh())
    },
    handleOpenReviewDeleted() {
      action.clearError()
      toast('This review has been deleted.', 'warning')
      showReviewList()
    },
  }
}
