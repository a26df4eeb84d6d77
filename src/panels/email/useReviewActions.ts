import { useActionRunner, useStableCallback } from '../../kit/data/index.ts'
import type { OwnHost, TargetOf } from '../../kit/panels/index.ts'
import { confirmAction, useToast } from '../../kit/ui/index.ts'
import type { StartedCheck } from './check/check.ts'
import {
  cancelAllEmailReviewRuns,
  DELETE_QUESTION,
  getReviewActionKey,
  notifyChatOfReviewStart,
  performEmailReviewAction,
  removesReview,
  SUCCESS_MESSAGES,
  type EmailReviewRun,
  type RunAction,
} from './runs.ts'
import { useRequestQueue } from './useRequestQueue.ts'
import type { ReviewList } from './useReviewList.ts'

export type ReviewActions = ReturnType<typeof useReviewActions>

interface ReviewActionOptions extends TargetOf<'email_inbox'> {
  host: OwnHost<'email_inbox'>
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
  runUuid,
  threadId,
  reviewList,
  reloadReport,
  confirmLeavingReport,
}: ReviewActionOptions) {
  const { load } = reviewList
  const action = useActionRunner()
  const runInSequence = useRequestQueue()
  const toast = useToast()
  const refresh = useStableCallback(() => Promise.all([load.reload(), reloadReport()]))
  const showReviewList = () => host.changeTarget({ runUuid: null })

  const getCurrentRunUuid = useStableCallback(() => runUuid)
  /**
   * Returns whether the user has opened another report, or the list, since the action started. A
   * late response must not navigate then. Actions keep the functions of the render in which they
   * started, so `runUuid` is the report that was open at that time.
   */
  const hasNavigatedSince = () => getCurrentRunUuid() !== runUuid

  /** Opens the report of a review that was just started, and asks about unsaved input first. */
  const openNewReview = (newRunUuid: string) => {
    if (hasNavigatedSince()) return refresh()
    reviewList.clearFilters()
    if (newRunUuid === runUuid) return refresh()
    confirmLeavingReport(() => host.changeTarget({ runUuid: newRunUuid }))
    return undefined
  }

  const runReviewAction = ({ uuid, account_label }: EmailReviewRun, actionName: RunAction) => {
    if (actionName === 'delete' && !confirmAction(DELETE_QUESTION)) return
    const isOpenReview = uuid === runUuid
    const startReviewAction = () =>
      void action.run(getReviewActionKey(actionName, uuid), account_label, async () => {
        const response = await runInSequence(() =>
          performEmailReviewAction(uuid, actionName, threadId),
        )
        toast(SUCCESS_MESSAGES[actionName])
        if (actionName === 'retry') {
          notifyChatOfReviewStart(threadId)
          if (response.uuid) return openNewReview(response.uuid)
        }
        // A canceled review stays open. All other actions lead to the list. This includes a retry
        // whose response doesn't name the new review, because the list contains it.
        const shouldShowList = isOpenReview && actionName !== 'cancel'
        if (!shouldShowList || hasNavigatedSince()) return refresh()
        showReviewList()
        await load.reload()
      })
    // Removing the open review closes its report, so ask about unsaved input before the request.
    if (isOpenReview && removesReview(actionName)) confirmLeavingReport(startReviewAction)
    else startReviewAction()
  }

  return {
    action,
    refresh,
    showReviewList,
    runReviewAction,
    cancelAllReviews: () =>
      void action.run('all', 'Email reports', async () => {
        await cancelAllEmailReviewRuns(threadId)
        toast(SUCCESS_MESSAGES.cancel)
        await refresh()
      }),
    handleCheckStarted({ uuid, created }: StartedCheck) {
      notifyChatOfReviewStart(threadId)
      toast(created ? 'Review queued.' : 'This check is already in progress.')
      void openNewReview(uuid)
    },
    handleOpenReviewDeleted() {
      action.clearError()
      toast('This review has been deleted.', 'warning')
      showReviewList()
    },
  }
}
