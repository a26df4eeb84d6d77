/*
 * Turns the summary of an email review into the block above its list: a line of details, the
 * filter menu with counts or a search badge, and notices about progress, failure and emails marked
 * as read. It holds no state; the output follows from `review` and from the count, the open flag
 * and the menu that the caller passes in. The checks for a result, a running review and a failed
 * review are made separately, so several parts can appear together. Search reviews get a badge in
 * place of the priority counts, because their emails aren't rated.
 */
import { formatCount } from '../../../lib/text.ts'
import { type ReactNode } from 'react'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import { Badge, HintText, Notice, NewTabLink } from '../../../kit/ui/index.ts'
import {
  hasReviewResult,
  isEmailReviewRunning,
  isSearchReview,
  type ReviewSummary,
} from './report.ts'
import {
  getSearchFilterLabel,
  getRequestedSearchFilters,
  getEmailReviewStatusText,
  formatEmailAccount,
} from './reportTexts.ts'

interface ReportHeaderProps {
  review: ReviewSummary
  /**
   * Number of emails loaded for the current filter. It can stay below `review.item_count` even
   * when there is nothing more to load, because the filter may leave some out.
   */
  shownCount: number
  /** Whether the text that explains the email review is expanded. */
  isExplanationOpen: boolean
  /** Menu that filters the emails. */
  filterMenu: ReactNode
}

export function EmailReportHeader({
  review,
  shownCount,
  isExplanationOpen,
  filterMenu,
}: ReportHeaderProps) {
  const { mail_app: mailApp } = review
  // Without a result, the counts, the search badge and the "showing" text are all left out, so
  // that unfinished numbers don't look final.
  const hasResult = hasReviewResult(review)
  // Parts that are false or empty are dropped before joining, so that no separator is left without
  // text. With 10 emails loaded out of 42, the last part reads "showing 10 of 42".
  const details = [
    getEmailReviewStatusText(review),
    formatEmailAccount(review),
    review.scope_label,
    hasResult && `showing ${formatCount(shownCount)} of ${formatCount(review.item_count)}`,
  ].filter(Boolean)
  // A running review holds back its `review_notice`, while a failed review that no longer counts
  // as running can show both the failure and that notice. The IMAP line doesn't depend on the
  // status, only on the provider and on whether marking as read was requested. With 2 failures it
  // ends in "; 2 failed.", and with none that part is missing.
  return (
    <>
      <div className="qv-email-report-head">
        <HintText>{details.join(' · ')}</HintText>
        <div className="qv-email-line">
          {filterMenu}
          {hasResult && isSearchReview(review) && (
            <Badge tone="accent">Search matches · not priority-rated</Badge>
          )}
          {hasResult && !isSearchReview(review) && <PriorityCounts review={review} />}
          {mailApp && (
            <NewTabLink className="qv-email-link" href={mailApp.mail_app_url}>
              {mailApp.mail_app_label}
            </NewTabLink>
          )}
        </div>
      </div>
      <AnimatedCollapse open={isExplanationOpen}>
        <div className="qv-email-about">
          <EmailReviewExplanation review={review} />
        </div>
      </AnimatedCollapse>
      {isEmailReviewRunning(review) && <RunningReviewNotice review={review} />}
      {review.status === 'failed' && <FailedReviewNotice review={review} />}
      {review.review_notice && !isEmailReviewRunning(review) && (
        <Notice tone="warning">{review.review_notice}</Notice>
      )}
      {review.provider === 'imap' && review.mark_read_requested && (
        <HintText>
          IMAP mark-as-read applied to {formatCount(review.mark_read_applied_count)} reviewed or
          rule-filtered message(s)
          {review.mark_read_failed_count > 0 &&
            `; ${formatCount(review.mark_read_failed_count)} failed`}
          .
        </HintText>
      )}
    </>
  )
}

/**
 * Only "queued" gets the waiting text; any other status that counts as running is described as in
 * progress. The numbers need `review_progress` and a phase other than "filtering", otherwise the
 * notice consists of the first sentence block alone.
 */
const RunningReviewNotice = ({
  review: { status, review_progress: progress },
}: {
  review: ReviewSummary
}) => (
  <Notice>
    {status === 'queued'
      ? 'The review is safely queued. Quorvin will notify you when the saved result is ready.'
      : 'Quorvin is reviewing this bounded message window in the background. You can keep working; this panel will refresh automatically.'}
    {progress && progress.phase !== 'filtering' && (
      // The numbers change every three seconds. Without `aria-live`, screen readers would announce
      // the whole notice each time.
      <p aria-live="off">
        Content review: {progress.reviewed} complete · {progress.partial} partial ·{' '}
        {progress.pending} pending.
      </p>
    )}
  </Notice>
)

/**
 * A stop request takes precedence, so `review_error` stays hidden for a stopped review even if it
 * is set. The general text is used when the error is missing or empty.
 */
const FailedReviewNotice = ({ review }: { review: ReviewSummary }) => (
  <Notice tone="error">
    {review.stopped
      ? 'Stop requested. A request already in progress may finish first.'
      : review.review_error ||
        'This email check did not complete. That does not mean there are no important messages. You can retry this review.'}
  </Notice>
)

/**
 * Doesn't check whether the counts are meaningful. The caller has to render it only for a review
 * that has a result and isn't a search.
 */
const PriorityCounts = ({ review }: { review: ReviewSummary }) => (
  <span className="qv-email-counts">
    <Badge tone="error">High {formatCount(review.priority_count)}</Badge>
    <Badge tone="warning">Medium / review {formatCount(review.useful_count)}</Badge>
    <Badge>Low / filtered {formatCount(review.skipped_count)}</Badge>
  </span>
)

/**
 * The first paragraph describes one particular check, so it needs a `manual_request`. The other
 * two are the same for each review.
 */
function EmailReviewExplanation({ review }: { review: ReviewSummary }) {
  // A request for 20 emails starts with "up to 20 messages", or "up to 20 matching results" for a
  // search. The filters follow as name and value. Their names serve as React keys, so a name may
  // occur only once in the list.
  const { manual_request: request } = review
  return (
    <>
      {request && (
        <p>
          This check: up to {request.count}{' '}
          {isSearchReview(review) ? 'matching results' : 'messages'} · {request.label}.
          {getRequestedSearchFilters(review).map(([name, value]) => (
            <span key={name}>
              {' '}
              <b>{getSearchFilterLabel(name)}:</b> {value}.
            </span>
          ))}{' '}
          Names, addresses, subjects and dates use ordinary search matching; topic and description
          use AI within the chosen review budget. Literal filters search the selected folders before
          that budget, an unfinished review keeps the matches it confirmed, and dates use your
          profile’s time zone. Your saved settings were not changed.
        </p>
      )}
      <p>
        Reviews use the selected folders and your saved sender rules. Long messages may be cut off,
        and attachments are not reviewed: a paperclip means that files were attached, not that they
        were read. Inline signature images are left out when Quorvin recognizes them; older or
        header-only results may be missing attachment details. Always Show and Always Skip affect
        these summaries, not your provider’s spam blocking.
      </p>
      <p>
        Gmail connections are read-only; authorized Microsoft and IMAP accounts support mailbox
        actions. Viewing a message here does not mark it read, while opening your mail application
        follows that application’s settings.
      </p>
    </>
  )
}
