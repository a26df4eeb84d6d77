/*
 * Lays out the summary part of a review: warnings about its evidence, counts per severity, the
 * written summary, and sections with details and downloads. Data flows down from one record, and
 * most blocks decide from their own slice of it whether to appear, so a sparse record gives a
 * short page. The review state is only passed through, to the notice generator and to the download
 * section. Whether the summary is expanded is remembered in local storage.
 */
import { memo } from 'react'
import {
  DetailList,
  Notice,
  NewTabLink,
  Section,
  StatisticCard,
  StatisticCards,
} from '../../kit/ui/index.ts'
import { localStore } from '../../lib/storage.ts'
import { isWebAddress } from '../../lib/urls.ts'
import { NoticeGenerator } from '../notices/NoticeGenerator.tsx'
import type { ReviewState } from '../record/useDocumentReview.ts'
import { canShowFindingCount, type DocumentReview, type ReviewSummary } from '../record/review.ts'
import { SEVERITY_LABELS, SEVERITY_ORDER } from '../record/vocabulary.ts'
import { AnnotatedPdfAndFindings } from './AnnotatedPdfAndFindings.tsx'
import './summary.css'

interface SummaryProps {
  reviewState: ReviewState
  record: DocumentReview
  /** Called when the user opens the PDF with revision clouds. */
  onOpenPdf: () => void
}

/**
 * The key contains no review id, so one choice applies to all reviews. Only a stored '0' collapses
 * the summary; with nothing stored it starts expanded.
 */
const OPEN_KEY = 'qv_review_summary_open'

/** Summary of the review, above its findings. */
export function ReviewSummarySection({ reviewState, record, onOpenPdf }: SummaryProps) {
  // The cards count `findings` by severity, so a finding whose severity isn't in `SEVERITY_ORDER`
  // is counted in none of them. `findingsStatus` suppresses the manual verification notice if
  // verification was unavailable.
  const { summary, findings, findingsStatus } = record
  const { limitation } = summary
  // Both evidence notices stand outside the collapsible section, so they stay visible when the
  // user has collapsed the summary.
  return (
    <>
      {summary.evidenceFailure && (
        <Notice tone="warning">
          <b>Evidence compilation:</b> {summary.evidenceFailure}
        </Notice>
      )}
      {limitation && (
        <Notice tone={limitation.isSevere ? 'error' : 'warning'}>
          <b>Evidence limitation:</b> {limitation.text}
        </Notice>
      )}
      <Section
        className="qv-review-part"
        title="Review summary"
        initiallyOpen={localStore.read(OPEN_KEY) !== '0'}
        onOpen={() => localStore.write(OPEN_KEY, '1')}
        onClose={() => localStore.write(OPEN_KEY, '0')}
      >
        {canShowFindingCount(record) && (
          <StatisticCards className="qv-severities">
            {SEVERITY_ORDER.map((severity) => (
              <StatisticCard
                key={severity}
                tone={severity}
                label={SEVERITY_LABELS[severity]}
                value={findings.filter((finding) => finding.severity === severity).length}
              />
            ))}
          </StatisticCards>
        )}
        {summary.needsManualVerification && findingsStatus !== 'verification_unavailable' && (
          <Notice tone="warning">
            <b>Manual verification needed</b>
            <br />
            The independent model check was skipped for this review.
          </Notice>
        )}
        {summary.text && (
          <Section className="qv-section-quiet" title="Executive Summary">
            <p className="qv-written">{summary.text}</p>
            {findings.length > 0 && <NoticeGenerator reviewState={reviewState} />}
          </Section>
        )}
        <ItemsToVerify items={summary.toVerify} />
        <ReviewDetails summary={summary} />
        <KeyTermsAndActionItems summary={summary} />
        <AnnotatedPdfAndFindings reviewState={reviewState} record={record} onOpenPdf={onOpenPdf} />
        <small className="qv-review-disclaimer">Informational only — not legal advice.</small>
      </Section>
    </>
  )
}

interface ItemsToVerifyProps {
  items: ReviewSummary['toVerify']
}

/**
 * Memoized on the identity of `items`: the list renders again only if the record supplies a new
 * array, so the array must be replaced rather than changed in place.
 */
const ItemsToVerify = memo(function ItemsToVerify({ items }: ItemsToVerifyProps) {
  if (items.length === 0) return null
  return (
    <Section className="qv-section-quiet" title="Items to Verify" count={items.length}>
      <small>
        These observed items remain visible because a conclusion, relationship, calculation input,
        or missing-document fact still needs confirmation.
      </small>
      {items.map(({ title, question, quote, correction }, index) => (
        // oxlint-disable-next-line react/no-array-index-key -- these items have no id
        <div key={index}>
          <p>
            <b>{title}:</b> {question}
          </p>
          {quote && <p>Document text: “{quote}”</p>}
          {correction && <p>Proposed correction: {correction}</p>}
        </div>
      ))}
    </Section>
  )
})

const ReviewDetails = memo(function ReviewDetails({ summary }: { summary: ReviewSummary }) {
  // `needsManualVerification` changes wording but no numbers: with 3 confirmed, the line reads "3
  // released for manual verification" instead of "3 confirmed".
  const { clearedCandidates, run, needsManualVerification } = summary
  // Without run data there is no status, scope or count to display, but cleared candidates don't
  // depend on it and are still listed.
  if (!run) return <ClearedCandidates clearedCandidates={clearedCandidates} />
  // The source-cleared count is the length of the list displayed below, while the other three
  // numbers come from `run`.
  return (
    <Section className="qv-section-quiet" title="Review details" hint={run.status}>
      {needsManualVerification && (
        <p>
          Targeted source rechecks may still run. Code advisories are separate from findings and do
          not affect the risk rating.
        </p>
      )}
      <p>
        {run.checked.length > 0
          ? `Checked: ${run.checked.join(', ')}`
          : 'No review scope was verified.'}
      </p>
      {run.unchecked.length > 0 && <p>Not performed: {run.unchecked.join(', ')}</p>}
      <p>
        {[
          `${run.confirmed} ${needsManualVerification ? 'released for manual verification' : 'confirmed'}`,
          `${run.needInput} items to verify`,
          `${clearedCandidates.length} source-cleared`,
          `${run.auditOnly} other audit-only`,
        ].join(' · ')}
      </p>
      <ClearedCandidates clearedCandidates={clearedCandidates} />
    </Section>
  )
})

/**
 * An empty list evaluates to `false`, which React renders as nothing, so callers needn't check
 * first. A source becomes a link only if it passes as a web address; otherwise just the title and
 * reason appear.
 */
const ClearedCandidates = ({ clearedCandidates }: Pick<ReviewSummary, 'clearedCandidates'>) =>
  clearedCandidates.length > 0 && (
    <div className="qv-review-box">
      <h4>Source-cleared — no correction issued</h4>
      {clearedCandidates.map(({ title, reason, source }, index) => (
        // oxlint-disable-next-line react/no-array-index-key -- these items have no id
        <p key={index}>
          <b>{title}:</b> {reason}{' '}
          {isWebAddress(source) && <NewTabLink href={source}>Clearing source</NewTabLink>}
        </p>
      ))}
    </div>
  )

function KeyTermsAndActionItems({
  summary: { keyTerms, actionItems },
}: {
  summary: ReviewSummary
}) {
  // Empty lists leave `false` here, which is filtered out before joining. With both lists filled
  // the title is "Key Terms and Action Items"; with action items alone it is "Action Items".
  const titles = [keyTerms.length > 0 && 'Key Terms', actionItems.length > 0 && 'Action Items']
  const title = titles.filter(Boolean).join(' and ')
  // The title is empty exactly when both lists are, so it also decides whether the section exists.
  if (!title) return null
  return (
    <Section className="qv-section-quiet" title={title}>
      <DetailList details={keyTerms} />
      {actionItems.length > 0 && (
        <ol aria-label="Action Items">
          {actionItems.map((item, index) => (
            // oxlint-disable-next-line react/no-array-index-key -- two items can have the same text
            <li key={index}>{item}</li>
          ))}
        </ol>
      )}
    </Section>
  )
}
