import { useEffect, useRef } from 'react'
import { usePanelAdapter, useUnsavedInputTracker } from '../../kit/context/index.ts'
import { AnimatedCollapse } from '../../kit/motion/index.ts'
import type { OwnHost, PanelProps, TargetOf } from '../../kit/panels/index.ts'
import { IconButton, PanelFrame, Toolbar, ToolHint, useIsPhone } from '../../kit/ui/index.ts'
import { MailCheckForm } from './check/MailCheckForm.tsx'
import { HINT } from './intro.ts'
import { OpenReview } from './OpenReview.tsx'
import type { ReportHandle } from './report/EmailReport.tsx'
import { describeEmailReviewsForAssistant, formatEmailReviewsOverview } from './reviews.ts'
import { ReviewProgress } from './ReviewProgress.tsx'
import { SavedReviews } from './SavedReviews.tsx'
import { useReviewActions } from './useReviewActions.ts'
import { useReviewList } from './useReviewList.ts'
import './email.css'

export interface EmailInboxPanelProps extends PanelProps, TargetOf<'email_inbox'> {
  host: OwnHost<'email_inbox'>
  threadId: number | null
}

/**
 * Panel in which the user lets the assistant review a mailbox, and reads the saved reports. A review
 * is one check of a mailbox, which the service calls a run. Its report lists the emails that it has
 * found.
 */
export default function EmailInboxPanel(props: EmailInboxPanelProps) {
  const { host, runUuid: openReviewUuid, threadId } = props
  const isPhone = useIsPhone()
  const reviewList = useReviewList(openReviewUuid)
  const { load, loadedPage, runningReview, isArchived, isOpenReviewMissing } = reviewList
  const reportRef = useRef<ReportHandle>(null)
  /**
   * Tracks unsaved input in the open report. The options of the form "Check Mail" aren't included,
   * because they are kept when a report opens.
   */
  const unsavedReportInput = useUnsavedInputTracker()
  const reviewActions = useReviewActions({
    host,
    openReviewUuid,
    threadId,
    reviewList,
    reloadReport: () => reportRef.current?.reload(),
    confirmLeavingReport: unsavedReportInput.confirmLeave,
  })
  const { action, runReviewAction, showReviewList } = reviewActions

  // If the open review is missing, it was probably deleted. Reload its report, which closes if that's
  // the case.
  useEffect(() => {
    if (isOpenReviewMissing) void reportRef.current?.reload()
  }, [isOpenReviewMissing])
  usePanelAdapter({
    view: openReviewUuid ? 'report' : isArchived ? 'archived' : 'recent',
    selected: { run_uuid: openReviewUuid },
    filters: { status: reviewList.filter, query: reviewList.search, before_id: reviewList.cursor },
    loading: load.loading || load.isPreviousData,
    ...(loadedPage &&
      !openReviewUuid && { observation: describeEmailReviewsForAssistant(loadedPage, isArchived) }),
  })

  const openEmailAccountSettings = () => host.open('profile', { initialSection: 'email_accounts' })

  return (
    <PanelFrame
      {...props}
      icon="mail"
      title="Email Inbox"
      note="Progress, important messages and saved findings"
      closeLabel="Close Email Inbox"
      refreshLabel="Refresh reviews"
      refreshing={action.isBusy('refresh')}
      onRefresh={() => void action.run('refresh', reviewActions.refresh)}
      scrollKey={openReviewUuid ?? ''}
      {...(openReviewUuid && {
        backLabel: 'All reviews',
        onBack: () => unsavedReportInput.confirmLeave(showReviewList),
      })}
      subheader={
        runningReview && (
          <ReviewProgress
            review={runningReview}
            loadedAt={loadedPage?.loadedAt ?? 0}
            disabled={action.busy}
            onCancel={() => runReviewAction(runningReview, 'cancel')}
          />
        )
      }
    >
      {/* Hide the form "Check Mail" while a report is open, but keep it mounted, so that its
          options aren't lost. */}
      <AnimatedCollapse open={!openReviewUuid} keepMounted className="qv-email-start">
        <Toolbar className="qv-email-overview">
          <ToolHint content={HINT} isIconOnly={!isPhone} />
          <div>
            <h3 data-qv-section-heading="">EMAIL INBOX TRIAGE</h3>
            <span>
              {loadedPage && !load.isPreviousData
                ? formatEmailReviewsOverview(loadedPage, isArchived)
                : 'Your saved email updates'}
            </span>
          </div>
          <IconButton icon="settings" label="Email controls" onClick={openEmailAccountSettings} />
        </Toolbar>
        <MailCheckForm
          threadId={threadId}
          onConnect={openEmailAccountSettings}
          onStarted={reviewActions.handleCheckStarted}
        />
      </AnimatedCollapse>
      {openReviewUuid ? (
        <OpenReview
          reportRef={reportRef}
          reviewUuid={openReviewUuid}
          threadId={threadId}
          reviewList={reviewList}
          reviewActions={reviewActions}
          unsavedInput={unsavedReportInput}
        />
      ) : (
        <SavedReviews
          reviewList={reviewList}
          reviewActions={reviewActions}
          onOpen={(uuid) => host.changeTarget({ runUuid: uuid })}
          onAsk={() =>
            host.closeAndPrefill('Run a full email triage review for important messages.')
          }
        />
      )}
    </PanelFrame>
  )
}
