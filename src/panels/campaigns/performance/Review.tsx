/*
 * Displays a finished review and, separately, the figures it rests on. Both work from the same
 * evidence: the review looks up the names of its sources in it by key, and the details list each
 * source with its period, figures and gaps. Nothing is loaded or changed here. Empty lists and an
 * empty clarifying question leave out their headings as well.
 */
import { HintText, Notice, PlainList, Section } from '../../../kit/ui/index.ts'
import { formatDate, formatDateTime } from '../../../lib/time.ts'
import {
  formatReviewSourceNames,
  formatReportFigure,
  getReviewSourceLabel,
  type ReviewEvidence,
  type GoalReview,
} from './performance.ts'

interface ReviewProps {
  /**
   * The text is shown as it was saved, even when outdated. In that case a warning is placed above
   * it instead of hiding it.
   */
  review: GoalReview
  /**
   * The current sources, which may no longer include each key that a saved review cites. Such a
   * key is shown as "Earlier saved report", so an empty object is a valid value and gives that
   * name to each cited source.
   */
  sources: ReviewEvidence['sources']
  /** Whether the campaign's goal, period or reports have changed since the review. */
  isOutdated: boolean
}

/** The assistant's review of a campaign's advertising results. */
export const Review = ({ review, sources, isOutdated }: ReviewProps) => (
  <section className="qv-campaigns-review" aria-label="Quorvin’s review">
    <h3>Quorvin’s review</h3>
    <HintText>
      Saved {formatDateTime(review.created_at)} · {review.days}-day review
    </HintText>
    {isOutdated && (
      <Notice tone="warning">
        This review uses an earlier goal, reporting window or data. Save the current goal and run a
        fresh review before relying on it.
      </Notice>
    )}
    <h4>How am I doing?</h4>
    <p className="qv-campaigns-text">{review.summary}</p>
    {review.attention.length > 0 && (
      <>
        <h4>What needs attention?</h4>
        <ul>
          {review.attention.map((text) => (
            <li key={text}>{text}</li>
          ))}
        </ul>
      </>
    )}
    {review.next_steps.length > 0 && (
      <>
        <h4>What should I do next?</h4>
        <ul>
          {review.next_steps.map(({ action, source_keys }) => (
            <li key={action}>
              {action}
              {source_keys.length > 0 && (
                <HintText>Based on: {formatReviewSourceNames(source_keys, { sources })}</HintText>
              )}
            </li>
          ))}
        </ul>
      </>
    )}
    {review.clarifying_question && (
      <p>
        <strong>One thing to clarify:</strong> {review.clarifying_question} Add the answer to your
        goal, save, then review again.
      </p>
    )}
  </section>
)

/** The data on which the assistant's review of a campaign is based. */
export const EvidenceDetails = ({ evidence }: { evidence: ReviewEvidence }) => (
  <Section title="Show the numbers and data limits" hidesTitleFromAssistant>
    <PlainList className="qv-campaigns-sources">
      {Object.entries(evidence.sources).map(([key, source]) => (
        <li key={key}>
          <strong>{getReviewSourceLabel(source)}</strong>
          <p>
            {formatDate(source.date_from)} to {formatDate(source.date_to)}
          </p>
          <p>
            Spend: {formatReportFigure(source.spend)} · Clicks: {formatReportFigure(source.clicks)}{' '}
            · Impressions: {formatReportFigure(source.impressions)} · Reported results:{' '}
            {formatReportFigure(source.conversions)} · Cost per reported result:{' '}
            {formatReportFigure(source.cost_per_reported_result)}
          </p>
          {Object.values(source.missing).some((count) => count > 0) && (
            <p>Some columns are missing; known totals may be partial.</p>
          )}
        </li>
      ))}
    </PlainList>
    <ul className="qv-campaigns-limits">
      {evidence.limitations.map((text) => (
        <li key={text}>{text}</li>
      ))}
    </ul>
  </Section>
)
