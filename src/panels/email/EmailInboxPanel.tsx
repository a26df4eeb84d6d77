import { useEffect, useRef } from 'react'
import {
  UnsavedInputContext,
  usePanelAdapter,
  useUnsavedInputTracker,
} from '../../kit/context/index.ts'
import { usePoll } from '../../kit/data/index.ts'
import { AnimatedCollapse } from '../../kit/motion/index.ts'
import type { OwnHost, PanelProps, TargetOf } from '../../kit/panels/index.ts'
import {
  ErrorNotices,
  HintText,
  IconButton,
  PanelFrame,
  Toolbar,
  ToolHint,
  useIsPhone,
} from '../../kit/ui/index.ts'
import { formatDateTime } from '../../lib/time.ts'
import { MailCheckForm } from './check/MailCheckForm.tsx'
import { HINT } from './intro.ts'
import { EmailReport, type ReportHandle } from './report/EmailReport.tsx'
import { describeEmailReviewsForAssistant, formatEmailReviewsOverview } from './runs.ts'
import { ReviewActions, ReviewPreview, ReviewProgress } from './ReviewRows.tsx'
import { SavedReviews } from './SavedReviews.tsx'
import { useReviewActions } from './useReviewActions.ts'
import { useReviewList } from './useReviewList.ts'
import './email.css'

export interface EmailInboxPanelProps extends PanelProps, TargetOf<'email_inbox'> {
  host: OwnHost<'email_inbox'>
  threadId: number | null
}

/**
 * Panel in which the user starts reviews of their mailboxes by the assistant, and reads the saved
 * reports.
 */
export default function EmailInboxPanel(props: EmailInboxPanelProps) {
  const { host, runUuid, threadId } = props
  const isPhone = useIsPhone()
  const reviewList = useReviewList(runUuid)
  const { load, page, runs, isArchived } = reviewList
  const report = useRef<ReportHandle>(null)
  /**
   * Tracks unsaved input in the open report. The options of the form "Check Mail" aren't included,
   * because they are kept when a report opens.
   */
  const reportInput = useUnsavedInputTracker()
  const confirmLeavingReport = (onConfirm: () => void) => reportInput.confirmLeave(onConfirm)
  const reviewActions = useReviewActions({
    host,
    runUuid,
    threadId,
    reviewList,
    reloadReport: () => report.current?.reload(),
    confirmLeavingReport,
  })
  const { action, runReviewAction, showReviewList } = reviewActions

  /** The review whose report is open. */
  const openRun = [page?.selected, ...runs].find((run) => run && run.uuid === runUuid) ?? null
  /** The review whose progress is displayed at the top. */
  const activeRun = openRun?.can_cancel ? openRun : runs.find((run) => run.can_cancel)
  const loadedAt = page?.loadedAt ?? 0
  // If the open email review is missing from the list, it was probably deleted. Reload its report,
  // which closes if that's the case.
  const isMissing = runUuid !== null && page !== undefined && !load.outdated && !openRun
  useEffect(() => {
    if (isMissing) void report.current?.reload()
  }, [isMissing])
  const hasRunningReviews = page !== undefined && page.activeCount > 0 && !load.error
  usePoll(() => load.reload(), { everyMs: hasRunningReviews ? 1500 : 15_000 })
  usePanelAdapter({
    view: runUuid ? 'report' : isArchived ? 'archived' : 'recent',
    selected: { run_uuid: runUuid },
    filters: { status: reviewList.filter, query: reviewList.search, before_id: reviewList.cursor },
    loading: load.loading || load.outdated,
    ...(page && !runUuid && { observation: describeEmailReviewsForAssistant(page, isArchived) }),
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
      viewKey={runUuid ?? ''}
      {...(runUuid && {
        backLabel: 'All reviews',
        onBack: () => confirmLeavingReport(showReviewList),
      })}
      top={
        activeRun && (
          <ReviewProgress
            run={activeRun}
            loadedAt={loadedAt}
            disabled={action.busy}
            onCancel={() => runReviewAction(activeRun, 'cancel')}
          />
        )
      }
    >
      {/* Hide the form "Check Mail" while a report is open, but keep it mounted, so that its
          options aren't lost. */}
      <AnimatedCollapse open={!runUuid} keepMounted className="qv-email-start">
        <Toolbar className="qv-email-overview">
          <ToolHint content={HINT} isIconOnly={!isPhone} />
          <div>
            <h3 data-qv-section-heading="">EMAIL INBOX TRIAGE</h3>
            <span>
              {page && !load.outdated
                ? formatEmailReviewsOverview(page, isArchived)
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
      {runUuid ? (
        <>
          <ErrorNotices load={load} action={action} />
          <UnsavedInputContext value={reportInput}>
            <EmailReport
              key={runUuid}
              ref={report}
              runUuid={runUuid}
              threadId={threadId}
              actions={
                openRun && (
                  <ReviewActions
                    run={openRun}
                    busy={action.busy}
                    retrying={action.isBusy(`retry ${runUuid}`)}
                    onAction={runReviewAction}
                  />
                )
              }
              onDeleted={reviewActions.handleOpenReviewDeleted}
            >
              {openRun?.can_cancel && <ReviewPreview run={openRun} />}
              {openRun && !openRun.can_cancel && (
                <HintText>
                  Saved review from {formatDateTime(openRun.created_at)}. Findings reflect that
                  check, not the current mailbox.
                  {openRun.archived_at &&
                    ' This report is archived. Restore returns it to Recent reviews. Emails in your mailbox are unchanged.'}
                </HintText>
              )}
            </EmailReport>
          </UnsavedInputContext>
        </>
      ) : (
        <SavedReviews
          list={reviewList}
          action={action}
          hasProgressBar={activeRun !== undefined}
          onAction={runReviewAction}
          onCancelAll={reviewActions.cancelAllReviews}
          onOpen={(uuid) => host.changeTarget({ runUuid: uuid })}
          onAsk={() =>
            host.closeAndPrefill('Run a full email triage review for important messages.')
          }
        />
      )}
    </PanelFrame>
  )
}
