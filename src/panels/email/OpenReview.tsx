import type { Ref } from 'react'
import { UnsavedInputContext, type UnsavedInputTracker } from '../../kit/context/index.ts'
import { ErrorNotices, HintText } from '../../kit/ui/index.ts'
import { formatDateTime } from '../../lib/time.ts'
import { EmailReport, type ReportHandle } from './report/EmailReport.tsx'
import { ReviewButtons, ReviewPreview } from './ReviewRows.tsx'
import { getReviewActionKey } from './runs.ts'
import type { ReviewActions } from './useReviewActions.ts'
import type { ReviewList } from './useReviewList.ts'

interface OpenReviewProps {
  report: Ref<ReportHandle>
  runUuid: string
  threadId: number | null
  reviewList: ReviewList
  reviewActions: ReviewActions
  /** Tracks the unsaved input in the report. */
  unsavedInput: UnsavedInputTracker
}

/** The report of an email review, with buttons for the review itself. */
export function OpenReview(props: OpenReviewProps) {
  const { report, runUuid, threadId, reviewList, reviewActions, unsavedInput } = props
  const { load, openRun } = reviewList
  const { action, runReviewAction, handleOpenReviewDeleted } = reviewActions
  return (
    <>
      <ErrorNotices loadState={load} actionRunner={action} />
      <UnsavedInputContext value={unsavedInput}>
        <EmailReport
          key={runUuid}
          ref={report}
          runUuid={runUuid}
          threadId={threadId}
          reviewButtons={
            openRun && (
              <ReviewButtons
                run={openRun}
                busy={action.busy}
                retrying={action.isBusy(getReviewActionKey('retry', runUuid))}
                onAction={runReviewAction}
              />
            )
          }
          onDeleted={handleOpenReviewDeleted}
        >
          {openRun?.can_cancel && <ReviewPreview run={openRun} />}
          {openRun && !openRun.can_cancel && (
            <HintText>
              Saved review from {formatDateTime(openRun.created_at)}. Findings reflect that check,
              not the current mailbox.
              {openRun.archived_at &&
                ' This report is archived. Restore returns it to Recent reviews. Emails in your mailbox are unchanged.'}
            </HintText>
          )}
        </EmailReport>
      </UnsavedInputContext>
    </>
  )
}
