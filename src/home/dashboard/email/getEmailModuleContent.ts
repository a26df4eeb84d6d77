import { parseTimeFromService } from '../../../lib/time.ts'
import type { EmailCheckRun, EmailSection } from '../records.ts'
import { getInboxRunTime } from './emailLabels.ts'
import {
  getCollapsedRowText,
  getHeadingBadgeText,
  getProblemTitle,
  type EmailStatus,
} from './emailStatus.ts'
import type { EmailActivity } from './records.ts'

/** Number of emails that the module shows before a click on "View all." */
const SHORT_LIST_LENGTH = 3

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
    isMonitoringUnavailable: activity !== undefined && isMonitoringUnavailable(activity),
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

/** The service either says so in a field, or only in its error message. */
const isMonitoringUnavailable = ({ monitoring_available: isAvailable, error }: EmailActivity) =>
  !isAvailable || error.includes('monitoring status could not be loaded')

const getInboxRunTimestamp = (run: EmailCheckRun) =>
  parseTimeFromService(getInboxRunTime(run))?.getTime() ?? 0
