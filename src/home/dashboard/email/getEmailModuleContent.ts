import { formatCount } from '../../../lib/text.ts'
import { formatDateTime, parseTimeFromService } from '../../../lib/time.ts'
import { httpsUrlOrNull } from '../../../lib/urls.ts'
import type { EmailCheckRun, EmailSection } from '../records.ts'
import { joinWithMiddleDots, prefixWithName } from '../labels.ts'
import type { EmailActivity, EmailItem } from './records.ts'
import type { LinkTarget } from '../modules/linkTargets.ts'

export const EMAIL_INBOX: LinkTarget = { panel: 'emailInbox' }

const WEBMAIL_HOSTS: readonly string[] = [
  'mail.google.com',
  'outlook.office.com',
  'outlook.office365.com',
  'outlook.live.com',
]

/**
 * Returns the URL of an email in the provider's web app. Undefined if it isn't HTTPS or the
 * provider is unknown.
 */
export function getUrlIfKnownWebmail(url: string): string | undefined {
  const safeUrl = httpsUrlOrNull(url)
  const isKnown = safeUrl !== null && WEBMAIL_HOSTS.includes(new URL(safeUrl).host)
  return isKnown ? safeUrl : undefined
}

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

/** Number of emails that the module shows before a click on "View all." */
const SHORT_LIST_LENGTH = 3

export const getInboxRunTime = (run: EmailCheckRun) => run.checked_at_iso || run.checked_at

/** Which emails the user has chosen to see. */
interface DisplayOptions {
  showsAll: boolean
  showsReviewed: boolean
}

export const DEFAULT_DISPLAY_OPTIONS: DisplayOptions = { showsAll: false, showsReviewed: false }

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
  const allRuns = activity?.email?.runs ?? section.runs
  const sectionError = activity?.email?.error ?? section.error

  const runs = allRuns
    .filter((run) => connections.some(({ uuid }) => uuid === run.connection_uuid))
    .toSorted((a, b) => getInboxRunTimestamp(b) - getInboxRunTimestamp(a))
  const items = activity?.items ?? []
  const attentionItems = showsReviewed ? items : items.filter(({ reviewed }) => !reviewed)
  const watchedAccounts = (activity?.accounts ?? []).filter(({ watch_count }) => watch_count > 0)
  const status: EmailStatus = {
    activity,
    attentionItems,
    error: failure || activity?.error || sectionError,
    isMonitoringUnavailable:
      activity !== undefined &&
      (!activity.monitoring_available ||
        activity.error.includes('monitoring status could not be loaded')),
    staleInboxCount: watchedAccounts.filter(
      ({ state }) => state === 'attention' || state === 'stale',
    ).length,
    runs,
    connections,
    hasWatchedAccounts: watchedAccounts.length > 0,
  }
  return {
    activity,
    connections,
    runs,
    error: status.error,
    attentionItems,
    /** The first of `attentionItems`, or all of them after a click on "View all." */
    shownItems: showsAll ? attentionItems : attentionItems.slice(0, SHORT_LIST_LENGTH),
    /** Whether the user can switch between the first and all of `attentionItems`. */
    canChangeListLength: attentionItems.length > SHORT_LIST_LENGTH,
    hasReviewed: items.some(({ reviewed }) => reviewed),
    summary: getCollapsedEmailRowText(status),
    /** Title of the warning about failed updates or missing checks. Null if there is none. */
    problem: getEmailProblemTitle(status),
    /**
     * Badge in the heading: the number of messages to review, or else the result of the latest
     * check.
     */
    badge: getEmailHeadingBadgeText(activity, runs[0]),
  }
}

const getInboxRunTimestamp = (run: EmailCheckRun) =>
  parseTimeFromService(getInboxRunTime(run))?.getTime() ?? 0

interface EmailStatus {
  activity: EmailActivity | undefined
  attentionItems: EmailItem[]
  error: string
  isMonitoringUnavailable: boolean
  /** Number of monitored inboxes that need a check. */
  staleInboxCount: number
  runs: EmailCheckRun[]
  connections: EmailSection['connections']
  /** Whether any inbox is monitored for priority emails. */
  hasWatchedAccounts: boolean
}

/**
 * Returns the text that the email module shows while its row is collapsed. Errors come first, then
 * messages that need a review.
 */
function getCollapsedEmailRowText(status: EmailStatus): string {
  const { activity, attentionItems, error, runs, connections } = status
  const [first] = attentionItems
  const [latest] = runs
  if (error) return 'Activity needs a refresh. Open for details.'
  if (!activity) return 'Loading recent priority activity…'
  if (first) return prefixWithName(first.from, first.subject)
  if (status.isMonitoringUnavailable) return 'Monitoring status unavailable.'
  if (status.staleInboxCount > 0) return 'Inbox monitoring needs attention.'
  if (latest) {
    const inbox = connections.find(({ uuid }) => uuid === latest.connection_uuid)?.label
    const verb = latest.is_search ? 'searched' : 'checked'
    return `${inbox || 'Inbox'}: ${formatInboxRunCounts(latest)}. Last ${verb} ${formatEmailActivityTime(getInboxRunTime(latest))}.`
  }
  if (connections.length > 0) return 'Not checked yet.'
  if (status.hasWatchedAccounts) return 'No unreviewed items in this recent list.'
  return 'Connect email to check your inbox.'
}

function getEmailProblemTitle(status: EmailStatus): string | null {
  const { error, isMonitoringUnavailable, staleInboxCount } = status
  const hasProblem = error !== '' || staleInboxCount > 0
  if (!hasProblem) return null
  if (isMonitoringUnavailable) return 'Monitoring status unavailable'
  if (staleInboxCount === 0) return 'Activity needs attention'
  return `${staleInboxCount} ${staleInboxCount === 1 ? 'inbox' : 'inboxes'} need a monitoring check`
}

function getEmailHeadingBadgeText(
  activity: EmailActivity | undefined,
  latest: EmailCheckRun | undefined,
): string {
  const reviewCount = activity?.to_review ?? 0
  if (reviewCount > 0) return `${reviewCount} to review`
  return latest ? `${latest.summary.fetched} ${latest.is_search ? 'found' : 'checked'}` : ''
}
