import { parseTimeFromService } from '../../../lib/time.ts'
import { prefixWithName } from '../labels.ts'
import type { EmailCheckRun, EmailSection } from '../records.ts'
import { formatEmailActivityTime, formatInboxRunCounts, getInboxRunTime } from './emailLabels.ts'
import type { EmailActivity, EmailItem } from './records.ts'

/** Number of emails that the module shows before a click on "View all." */
const SHORT_LIST_LENGTH = 3

/** Which emails the user has chosen to see. */
interface DisplayOptions {
  showsAll: boolean
  showsReviewed: boolean
}

export const DEFAULT_DISPLAY_OPTIONS: DisplayOptions = { showsAll: false, showsReviewed: false }

interface EmailStatus {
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

/**
 * Returns everything that the email module shows. Combines the dashboard's section with the
 * activity that the module loads itself.
 */
export function getEmailModuleContent(
  section: EmailSection,
  activity: EmailActivity | undefined,
  failure: string | null,
  { showsAll, showsReviewed }: DisplayOptions = DEFAULT_DISPLAY_OPTIONS,
) {
  // The activity can contain a newer version of the section's data.
  const connections = activity?.email?.connections ?? section.connections
  const runs = activity?.email?.runs ?? section.runs
  const sectionError = activity?.email?.error ?? section.error

  const items = activity?.items ?? []
  const attentionItems = showsReviewed ? items : items.filter(({ reviewed }) => !reviewed)
  const watchedAccounts = (activity?.accounts ?? []).filter(({ watch_count }) => watch_count > 0)
  const status: EmailStatus = {
    activity,
    connections,
    runs: runs
      .filter((run) => connections.some(({ uuid }) => uuid === run.connection_uuid))
      .toSorted((a, b) => getInboxRunTimestamp(b) - getInboxRunTimestamp(a)),
    error: failure || activity?.error || sectionError,
    attentionItems,
    isMonitoringUnavailable:
      activity !== undefined &&
      (!activity.monitoring_available ||
        activity.error.includes('monitoring status could not be loaded')),
    hasWatchedAccounts: watchedAccounts.length > 0,
    staleInboxCount: watchedAccounts.filter(
      ({ state }) => state === 'attention' || state === 'stale',
    ).length,
  }
  return {
    ...status,
    /** The first of `attentionItems`, or all of them after a click on "View all." */
    shownItems: showsAll ? attentionItems : attentionItems.slice(0, SHORT_LIST_LENGTH),
    /** Whether the user can switch between the first and all of `attentionItems`. */
    canChangeListLength: attentionItems.length > SHORT_LIST_LENGTH,
    hasReviewed: items.some(({ reviewed }) => reviewed),
    badge: getHeadingBadgeText(status),
    problem: getProblemTitle(status),
    summary: getCollapsedRowText(status),
  }
}

const getInboxRunTimestamp = (run: EmailCheckRun) =>
  parseTimeFromService(getInboxRunTime(run))?.getTime() ?? 0

/** Returns the number of messages to review, or else the result of the latest check. */
function getHeadingBadgeText({ activity, runs: [latest] }: EmailStatus): string {
  const reviewCount = activity?.to_review ?? 0
  if (reviewCount > 0) return `${reviewCount} to review`
  return latest ? `${latest.summary.fetched} ${latest.is_search ? 'found' : 'checked'}` : ''
}

/**
 * Returns the title of the warning about failed updates or missing checks. Null if there is none.
 * Unavailable monitoring alone doesn't need a warning, but it can be the reason for an error.
 */
function getProblemTitle(status: EmailStatus): string | null {
  const { error, isMonitoringUnavailable, staleInboxCount } = status
  if (!error && staleInboxCount === 0) return null
  if (isMonitoringUnavailable) return 'Monitoring status unavailable'
  if (staleInboxCount === 0) return 'Activity needs attention'
  return `${staleInboxCount} ${staleInboxCount === 1 ? 'inbox' : 'inboxes'} need a monitoring check`
}

/** Returns the text that the email module shows while its row is collapsed. */
function getCollapsedRowText(status: EmailStatus): string {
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
