import { useImperativeHandle, useState, type ReactNode, type Ref } from 'react'
import { usePanelAdapter, useConfirmLeave } from '../../../kit/context/index.ts'
import { useStableCallback } from '../../../kit/data/index.ts'
import {
  Button,
  HintText,
  IconButton,
  ListOrStatus,
  Select,
  usePhoneStylingAttribute,
} from '../../../kit/ui/index.ts'
import { EmailReportHeader } from './EmailReportHeader.tsx'
import { EmailRow } from './EmailRow.tsx'
import { appendActionReplacingOpposite, type SenderAction } from './emailChanges.ts'
import {
  canManageMailbox,
  hasReviewResult,
  isSearchReview,
  type ReportFilter,
  type ReviewSummary,
} from './report.ts'
import {
  getMissingEmailsNote,
  describeEmailReportForAssistant,
  formatEmailAccount,
  REPORT_FILTERS,
} from './reportTexts.ts'
import { useEmailReport } from './useEmailReport.ts'

export interface ReportHandle {
  /** Reloads the displayed emails and keeps unsaved input. */
  reload: () => Promise<unknown>
}

interface ReportProps {
  ref: Ref<ReportHandle>
  reviewUuid: string
  threadId: number | null
  /**
   * Called if the email review no longer exists, for example because it was deleted on another
   * device.
   */
  onDeleted: () => void
  /** Buttons that act on the whole email review, for example "Archive". */
  reviewButtons: ReactNode
  /** More information about the review, shown below its name. */
  children: ReactNode
}

/** Shows the result of an email review: the emails that the assistant has found in a mailbox. */
export function EmailReport(props: ReportProps) {
  const { ref, reviewUuid, threadId, onDeleted, reviewButtons, children } = props
  const [category, setCategory] = useState<ReportFilter>('visible')
  const { emailList, review, trackRowInput, changeEmail, applyCorrection } = useEmailReport(
    reviewUuid,
    category,
    onDeleted,
  )
  const { items, hasMore } = emailList
  useImperativeHandle(ref, () => ({ reload: () => emailList.reload() }))

  const [isExplanationOpen, setExplanationOpen] = useState(false)
  const [openIds, setOpenIds] = useState<readonly number[]>([])
  const toggleEmail = useStableCallback((id: number) =>
    setOpenIds((current) =>
      current.includes(id) ? current.filter((other) => other !== id) : [...current, id],
    ),
  )
  const confirmLeave = useConfirmLeave()
  const changeCategory = (newCategory: ReportFilter) =>
    confirmLeave(() => {
      setOpenIds([])
      setCategory(newCategory)
    })

  const { actionsByEmail, addSenderAction } = useSenderActions()

  usePanelAdapter({
    view: 'messages',
    selected: { run_uuid: reviewUuid },
    filters: { category, loaded: items.length },
    loading: emailList.loading || emailList.isPreviousData || emailList.loadingMore,
    ...(review && {
      observation: describeEmailReportForAssistant(reviewUuid, items, hasMore, openIds),
    }),
  })

  const isSearchReport = review !== undefined && isSearchReview(review)
  const canFilter = review !== undefined && hasReviewResult(review) && !isSearchReport
  const missingEmailsNote = review && getMissingEmailsNote(review)
  return (
    <div className="qv-email-report" {...usePhoneStylingAttribute('communications')}>
      <header className="qv-email-report-name">
        {review && (
          <>
            <h3 className="qv-record-name">{isSearchReport ? 'Saved Search' : 'Review Summary'}</h3>
            <IconButton
              icon="info"
              label="About this review"
              aria-expanded={isExplanationOpen}
              onClick={() => setExplanationOpen(!isExplanationOpen)}
            />
          </>
        )}
        <span>{reviewButtons}</span>
      </header>
      {children}
      {review && (
        <EmailReportHeader
          review={review}
          shownCount={items.length}
          isExplanationOpen={isExplanationOpen}
          filterMenu={
            canFilter && (
              <Select
                aria-label="Messages"
                assistantFieldName="reportCategory"
                value={category}
                onChange={changeCategory}
                options={REPORT_FILTERS}
              />
            )
          }
        />
      )}
      <ListOrStatus loadState={emailList} count={items.length} empty={getEmptyListContent(review)}>
        {/* An email can match the old and the new filter. Remount the list, so that the email
            doesn't keep input that the user has discarded. */}
        <ol key={category} className="qv-emails" aria-busy={emailList.isPreviousData}>
          {items.map((email) => (
            <EmailRow
              key={email.id}
              email={email}
              reviewUuid={reviewUuid}
              threadId={threadId}
              // Don't pass `review` itself. It changes with each correction, and would re-render all
              // of the memoized rows.
              account={review ? formatEmailAccount(review) : ''}
              isSearch={isSearchReport}
              canAddLeads={review?.can_add_leads ?? false}
              canManage={review !== undefined && canManageMailbox(review)}
              isOpen={openIds.includes(email.id)}
              completedSenderActions={actionsByEmail[email.id] ?? NO_SENDER_ACTIONS}
              trackRowInput={trackRowInput}
              onToggle={toggleEmail}
              onSenderActionDone={addSenderAction}
              onChange={changeEmail}
              onCorrected={applyCorrection}
            />
          ))}
        </ol>
        {hasMore && (
          <div>
            <Button busy={emailList.loadingMore} onClick={emailList.showMore}>
              {emailList.loadingMore ? 'Loading…' : 'Show the next 10'}
            </Button>
            <HintText>
              Uses this saved triage run; it does not contact your email server again.
            </HintText>
          </div>
        )}
      </ListOrStatus>
      {missingEmailsNote && <HintText>{missingEmailsNote}</HintText>}
    </div>
  )
}

/**
 * Holds the actions that the user has run for the sender of each email, such as "Always Show", by
 * email id. The report stores them, because an email's row is unmounted when the filter changes, and
 * can appear again with another filter.
 */
function useSenderActions() {
  const [actionsByEmail, setActionsByEmail] = useState<
    Readonly<Record<number, readonly SenderAction[]>>
  >({})
  const addSenderAction = useStableCallback((id: number, action: SenderAction) =>
    setActionsByEmail((current) => ({
      ...current,
      [id]: appendActionReplacingOpposite(current[id], action),
    })),
  )
  return { actionsByEmail, addSenderAction }
}

const NO_SENDER_ACTIONS: readonly SenderAction[] = []

const SHOW_NOTHING = <></>

function getEmptyListContent(review: ReviewSummary | undefined) {
  // The header already says that the review is still running or has failed.
  if (!review || !hasReviewResult(review)) return SHOW_NOTHING
  return { icon: 'mail' as const, ...getEmptyReportMessage(review) }
}

function getEmptyReportMessage(review: ReviewSummary) {
  if (review.status === 'stopped' && review.item_count === 0)
    return isSearchReview(review)
      ? { title: 'Search stopped', text: 'The search was stopped before it found any messages.' }
      : {
          title: 'No messages reviewed',
          text: 'The review was stopped before it read any messages.',
        }
  if (isSearchReview(review))
    return {
      title: 'No matching messages',
      text: 'Try different search terms or folders in Check Mail.',
    }
  if (review.item_count > 0)
    return { title: 'No messages here', text: 'Choose a different filter above.' }
  return { title: 'No messages reviewed', text: 'This check found no messages to review.' }
}
