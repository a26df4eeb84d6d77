import { useActionRunner, useStableCallback } from '../../kit/data/index.ts'
import type { OwnHost, TargetOf } from '../../kit/panels/index.ts'
import { confirmAction, useToast } from '../../kit/ui/index.ts'
import type { StartedCheck } from './check/check.ts'
import {
  cancelAllEmailReviewRuns,
  DELETE_QUESTION,
  notifyChatOfReviewStart,
  performEmailReviewAction,
  SUCCESS_MESSAGES,
  type EmailReviewRun,
  type RunAction,
} from './runs.ts'
import { useRequestQueue } from './useRequestQueue.ts'
import type { ReviewList } from './useReviewList.ts'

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

  const getOpenReport = useStableCallback(() => runUuid)
  /**
   * Returns whether the user has opened another report, or the list, since the action started. A
   * late response must not navigate then. `runUuid` is from the render in which the action started.
   */
  const hasNavigatedSince = () => getOpenReport() !== runUuid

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
    const removesReview = actionName !== 'cancel' && actionName !== 'retry'
    const closesReport = isOpenReview && removesReview
    const startReviewAction = () =>
      void action.run(`${actionName} ${uuid}`, account_label, async () => {
        const response = await runInSequence(() =>
          performEmailReviewAction(uuid, actionName, threadId),
        )
        toast(SUCCESS_MESSAGES[actionName])
        if (actionName === 'retry') {
          notifyChatOfReviewStart(threadId)
          if (response.uuid) return openNewReview(response.uuid)
        }
        // If the response to a retry doesn't name the new review, show the list, which contains it.
        const shouldShowList = closesReport || (isOpenReview && actionName === 'retry')
        if (!shouldShowList || hasNavigatedSince()) return refresh()
        showReviewList()
        await load.reload()
      })
    if (closesReport) confirmLeavingReport(startReviewAction)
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
