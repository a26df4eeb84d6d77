import { formatCount } from '../../../lib/text.ts'
import { formatDateTime } from '../../../lib/time.ts'
import { joinWithMiddleDots } from '../labels.ts'
import type { EmailCheckRun } from '../records.ts'

/** Formats the time of an email or an inbox check, for example "Dec 21, 4:20 PM". */
export const formatEmailActivityTime = (timestamp: string | undefined): string =>
  timestamp
    ? formatDateTime(timestamp, { year: false }) || 'Time unavailable'
    : 'No completed check recorded'

/**
 * Returns the counts of an inbox check, for example "3 unread · 1 high · 2 medium", or the number
 * of search results.
 */
export function formatInboxRunCounts({ is_search, summary }: EmailCheckRun): string {
  const { fetched, unread, matched_unread, priority, useful } = summary
  if (is_search)
    return joinWithMiddleDots(
      `${fetched} found`,
      matched_unread !== null && `${matched_unread} unread in results`,
    )
  const totalLabel = unread === null ? `${fetched} checked` : `${formatCount(unread)} unread`
  return `${totalLabel} · ${priority} high · ${useful} medium`
}

export const getInboxRunTime = (run: EmailCheckRun) => run.checked_at_iso || run.checked_at
