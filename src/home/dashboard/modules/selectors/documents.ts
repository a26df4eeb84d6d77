/*
 * Builds what the dashboard shows about formal document reviews, as a short row and as a fuller
 * card. Both selectors read the same section through `getSection` and return plain data, with
 * links and buttons described as targets. Reviews are used in the order in which they arrive: the
 * row takes its detail, urgency and link from the first one, and the card lists up to three.
 */
import { formatCountWithNoun } from '../../../../lib/text.ts'
import type { Selector } from '../../useDashboardSection.ts'
import { joinWithMiddleDots, replaceUnderscores, formatRelativeTime } from '../../labels.ts'
import type { CardData, RowData } from '../moduleData.ts'

export const selectReviewsRow: Selector<RowData> = (getSection) => {
  const { reviews } = getSection('document_intelligence')
  // Undefined if there are no reviews. Detail, urgency and target then switch together: `urgent`
  // becomes false, and the link offers to attach a file.
  const [first] = reviews
  return {
    label: formatCountWithNoun(reviews.length, 'recent formal review'),
    detail: first
      ? joinWithMiddleDots(
          first.name,
          first.risk && `${first.risk} risk`,
          formatCountWithNoun(first.findings, 'finding'),
        )
      : 'Ask about a file, run Full Document Review, or compare documents when available',
    urgent: first?.risk === 'critical' || first?.risk === 'high',
    target: first ? { panel: 'documentReview', id: first.id } : { file: 'attach' },
  }
}

export const selectReviewsCard: Selector<CardData> = (getSection, now) => {
  // Without `full_review` or `compare` in `actions`, an empty array is spread below, so that
  // button is left out rather than disabled.
  const { reviews, actions } = getSection('document_intelligence')
  return {
    help: 'Use chat for ordinary file questions, Full Document Review for the controlled professional workflow, or Compare Documents for the existing multi-file Routine.',
    groups: [
      {
        heading: 'Recent formal reviews',
        lines: reviews.slice(0, 3).map((review) => ({
          id: review.id,
          title: review.name,
          detail: joinWithMiddleDots(
            replaceUnderscores(review.status),
            review.risk && `${review.risk} risk`,
            formatCountWithNoun(review.findings, 'finding'),
            formatRelativeTime(review.reviewed_at, now),
          ),
          target: { panel: 'documentReview', id: review.id },
        })),
      },
    ],
    empty: reviews.length > 0 ? undefined : 'No formal Document Review is available to show.',
    buttons: [
      { label: 'Ask about a file', target: { file: 'attach' } },
      ...(actions['full_review']
        ? [{ label: 'Full Document Review', target: { file: 'full_review' } as const, quiet: true }]
        : []),
      ...(actions['compare']
        ? [{ label: 'Compare Documents', target: 'compare' as const, quiet: true }]
        : []),
    ],
  }
}
