/*
 * Turns the consensus of the additional models into a toned status line, with the written summary
 * below it if there is one.
 */
import type { Tone } from '../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../lib/text.ts'
import type { ReviewConsensus } from '../record/review.ts'

const UNKNOWN: readonly [icon: string, tone: Tone] = ['?', 'neutral']

const VERDICTS: Readonly<Record<string, typeof UNKNOWN>> = {
  agree: ['✓', 'success'],
  partial: ['~', 'warning'],
  disagree: ['✗', 'error'],
}

/** Shows the result of the second opinion that other AI models gave on a review. */
export function ReviewConsensusBanner({ consensus }: { consensus: ReviewConsensus }) {
  const { verdict, agreement, reviewers, newFindings, summary } = consensus
  // A verdict without an entry in the table yields undefined and falls back to the neutral
  // question mark.
  const [icon, tone] = VERDICTS[verdict] ?? UNKNOWN
  // Conditions that fail leave `false`, which the filter drops before joining. An agreement of
  // 66.7 reads "67% agreement" and 0 still reads "0% agreement"; only null omits it.
  return (
    <div className="qv-review-consensus qv-shape-container" data-tone={tone} role="status">
      <span aria-hidden="true">{icon}</span>
      <div>
        <p>
          {[
            `Reviewed by ${formatCountWithNoun(reviewers, 'additional model')}`,
            agreement !== null && `${Math.round(agreement)}% agreement`,
            newFindings > 0 && formatCountWithNoun(newFindings, 'new finding'),
          ]
            .filter(Boolean)
            .join(' · ')}
        </p>
        {summary && <small title={summary}>{summary}</small>}
      </div>
    </div>
  )
}
