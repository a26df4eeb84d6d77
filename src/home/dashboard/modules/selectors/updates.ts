import { formatCountWithNoun } from '../../../../lib/text.ts'
import type { RecentUpdate } from '../../records.ts'
import type { Selector } from '../../useDashboardSection.ts'
import { joinWithMiddleDots, formatRelativeTime } from '../../labels.ts'
import type { CardData, RowData } from '../moduleData.ts'
import type { LinkTarget } from '../linkTargets.ts'

const getUpdateLinkTarget = ({ url, panel, resource_id }: RecentUpdate): LinkTarget =>
  url ? { link: url } : { panel, id: resource_id ?? undefined }

export const selectUpdatesRow: Selector<RowData> = (getSection) => {
  const updates = getSection('recent_updates')
  const [first] = updates
  return {
    label: formatCountWithNoun(updates.length, 'recent update or output'),
    detail: first
      ? joinWithMiddleDots(first.label, first.detail)
      : 'No new outputs or eligible work-tool updates in the last 48 hours',
    target: first ? getUpdateLinkTarget(first) : 'configure',
  }
}

export const selectUpdatesCard: Selector<CardData> = (getSection, now) => {
  const updates = getSection('recent_updates')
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
