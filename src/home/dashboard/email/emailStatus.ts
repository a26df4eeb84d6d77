import { prefixWithName } from '../labels.ts'
import type { EmailCheckRun, EmailSection } from '../records.ts'
import { formatEmailActivityTime, formatInboxRunCounts, getInboxRunTime } from './emailLabels.ts'
import type { EmailActivity, EmailItem } from './records.ts'

/** What the texts of the email module depend on. */
export interface EmailStatus {
  activity: EmailActivity | undefined
  connections: EmailSection['connections']
  /** Checks of the connected inboxes and searches in them, the latest first. */
  runs: EmailCheckRun[]
  error: string
  /** Emails that the user has to review, and the others if the user has chosen to see them. */
  attentionItems: EmailItem[]
  isMonitoringUnavailable: boolean
  /** Whether any inbox is monitored for priority emails. */
  hasWatchedAccounts: boolean
  /** Number of monitored inboxes that need a check. */
  staleInboxCount: number
}

/** Returns the number of messages to review, or else the result of the latest check. */
export function getHeadingBadgeText({ activity, runs: [latest] }: EmailStatus): string {
  const reviewCount = activity?.to_review ?? 0
  if (reviewCount > 0) return `${reviewCount} to review`
  return latest ? `${latest.summary.fetched} ${latest.is_search ? 'found' : 'checked'}` : ''
}

/**
 * Returns the title of the warning about failed updates or missing checks. Null if there is none.
 * Unavailable monitoring alone doesn't need a warning, but it can be the reason for an error.
 */
export function getProblemTitle(status: EmailStatus): string | null {
  const { error, isMonitoringUnavailable, staleInboxCount } = status
  if (!error && staleInboxCount === 0) return null
  if (isMonitoringUnavailable) return 'Monitoring status unavailable'
  if (staleInboxCount === 0) return 'Activity needs attention'
  return `${staleInboxCount} ${staleInboxCount === 1 ? 'inbox' : 'inboxes'} need a monitoring check`
}

/** Returns the text that the email module shows while its row is collapsed. */
export function getCollapsedRowText(status: EmailStatus): string {
  const { activity, connections, runs, attentionItems } = status
  const [firstEmail] = attentionItems
  const [latestRun] = runs
  if (status.error) return 'Activity needs a refresh. Open for details.'
  if (!activity) return 'Loading recent priority activity…'
  if (firstEmail) return prefixWithName(firstEmail.from, firstEmail.subject)
  if (status.isMonitoringUnavailable) return 'Monitoring status unavailable.'
  if (status.staleInboxCount > 0) return 'Inbox monitoring needs attention.'
  if (latestRun) {
    const inbox = connections.find(({ uuid }) => uuid === latestRun.connection_uuid)?.label
    const verb = latestRun.is_search ? 'searched' : 'checked'
    return `${inbox || 'Inbox'}: ${formatInboxRunCounts(latestRun)}. Last ${verb} ${formatEmailActivityTime(getInboxRunTime(latestRun))}.`
  }
  if (connections.length > 0) return 'Not checked yet.'
  if (status.hasWatchedAccounts) return 'No unreviewed items in this recent list.'
  return 'Connect email to check your inbox.'
}
