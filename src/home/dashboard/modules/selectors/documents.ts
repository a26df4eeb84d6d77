import { formatCountWithNoun } from '../../../../lib/text.ts'
import type { RecentUpdate } from '../../records.ts'
import type { Selector } from '../../useDashboardSection.ts'
import { joinWithMiddleDots, replaceUnderscores, formatRelativeTime } from '../../labels.ts'
import type { CardData, RowData } from '../moduleData.ts'
import type { LinkTarget } from '../linkTargets.ts'

export const selectReviewsRow: Selector<RowData> = (read) => {
  const { reviews } = read('document_intelligence')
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

export const selectReviewsCard: Selector<CardData> = (read, now) => {
  const { reviews, actions } = read('document_intelligence')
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

const getUpdateLinkTarget = ({ url, panel, resource_id }: RecentUpdate): LinkTarget =>
  url ? { link: url } : { panel, id: resource_id ?? undefined }

export const selectUpdatesRow: Selector<RowData> = (read) => {
  const updates = read('recent_updates')
  const [first] = updates
  return {
    label: formatCountWithNoun(updates.length, 'recent update or output'),
    detail: first
      ? joinWithMiddleDots(first.label, first.detail)
      : 'No new outputs or eligible work-tool updates in the last 48 hours',
    target: first ? getUpdateLinkTarget(first) : 'configure',
  }
}

export const selectUpdatesCard: Selector<CardData> = (read, now) => {
  const updates = read('recent_updates')
  return {
    help: 'Shows recent generated files, formal review results, Routine findings, and other eligible completed work already recorded by Quorvin. It does not start or poll tools in the background.',
    groups: [
      {
        lines: updates.slice(0, 3).map((update, index) => ({
          id: update.key || index,
          title: update.label,
          detail: joinWithMiddleDots(update.detail, formatRelativeTime(update.latest_at, now)),
          target: getUpdateLinkTarget(update),
        })),
      },
    ],
    empty:
      updates.length > 0
        ? undefined
        : 'Nothing new has been recorded here in the last 48 hours. Completed generated files, reviews, Routine findings, and eligible work updates will appear here.',
  }
}
