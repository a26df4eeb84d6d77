import { formatCount } from '../../../lib/text.ts'
import { formatMoment, parseServiceTime } from '../../../lib/time.ts'
import { httpsUrlOrNull } from '../../../lib/urls.ts'
import type { EmailCheckRun, EmailSection } from '../records.ts'
import { parts, withName } from '../labels.ts'
import type { EmailActivity, EmailItem } from './records.ts'

const WEBMAIL_HOSTS: readonly string[] = [
  'mail.google.com',
  'outlook.office.com',
  'outlook.office365.com',
  'outlook.live.com',
]

/** Returns the URL of a message if it belongs to a known email provider. */
export function webmailUrl(address: string): string | undefined {
  const safe = httpsUrlOrNull(address)
  const isKnown = safe !== null && WEBMAIL_HOSTS.includes(new URL(safe).host)
  return isKnown ? safe : undefined
}

/** For example "Dec 21, 4:20 PM". */
export const checkTime = (stamp: string | undefined): string =>
  stamp ? formatMoment(stamp, { year: false }) || 'Time unavailable' : 'No completed check recorded'

/** For example "3 unread · 1 high · 2 medium", or the number of search results. */
export function countsOf({ is_search, summary }: EmailCheckRun): string {
  const { fetched, unread, matched_unread, priority, useful } = summary
  if (is_search)
    return parts(
      `${fetched} found`,
      matched_unread !== null && `${matched_unread} unread in results`,
    )
  const seen = unread === null ? `${fetched} checked` : `${formatCount(unread)} unread`
  return `${seen} · ${priority} high · ${useful} medium`
}

export const timeOfRun = (run: EmailCheckRun) => run.checked_at_iso || run.checked_at

/**
 * Returns everything that the module shows. Combines the dashboard's section with the activity that
 * the module loads itself.
 */
export function describeEmail(
  section: EmailSection,
  activity: EmailActivity | undefined,
  failure: string | null,
  shown: { all: boolean; reviewed: boolean } = { all: false, reviewed: false },
) {
  const news = activity?.email
  const connections = news?.connections ?? section.connections
  const items = activity?.items ?? []
  const attention = shown.reviewed ? items : items.filter(({ reviewed }) => !reviewed)
  const runs = (news?.runs ?? section.runs)
    .filter((run) => connections.some(({ uuid }) => uuid === run.connection_uuid))
    .toSorted((a, b) => timeValue(b) - timeValue(a))
  const watched = (activity?.accounts ?? []).filter(({ watch_count }) => watch_count > 0)
  const waiting = watched.filter(({ state }) => state === 'attention' || state === 'stale').length
  const isUnmonitored =
    activity !== undefined &&
    (!activity.monitoring_available ||
      activity.error.includes('monitoring status could not be loaded'))
  const error = failure || activity?.error || (news?.error ?? section.error)
  const facts = { activity, attention, error, isUnmonitored, waiting, runs, connections, watched }
  return {
    ...facts,
    items: shown.all ? attention : attention.slice(0, 3),
    hasReviewed: items.some(({ reviewed }) => reviewed),
    summary: summaryOf(facts),
    problem: problemOf(facts),
    /**
     * Badge in the heading: the number of messages to review, or else the result of the latest
     * check.
     */
    badge: badgeOf(activity, runs[0]),
  }
}

const timeValue = (run: EmailCheckRun) => parseServiceTime(timeOfRun(run))?.getTime() ?? 0

interface Facts {
  activity: EmailActivity | undefined
  attention: EmailItem[]
  error: string
  isUnmonitored: boolean
  /** Number of monitored inboxes that need a check. */
  waiting: number
  runs: EmailCheckRun[]
  connections: EmailSection['connections']
  watched: unknown[]
}

/** Returns the first of these texts that applies. */
function summaryOf(facts: Facts): string {
  const { activity, attention, error, runs, connections } = facts
  const [first] = attention
  const [latest] = runs
  if (error) return 'Activity needs a refresh. Open for details.'
  if (!activity) return 'Loading recent priority activity…'
  if (first) return withName(first.from, first.subject)
  if (facts.isUnmonitored) return 'Monitoring status unavailable.'
  if (facts.waiting > 0) return 'Inbox monitoring needs attention.'
  if (latest) {
    const inbox = connections.find(({ uuid }) => uuid === latest.connection_uuid)?.label
    const verb = latest.is_search ? 'searched' : 'checked'
    return `${inbox || 'Inbox'}: ${countsOf(latest)}. Last ${verb} ${checkTime(timeOfRun(latest))}.`
  }
  if (connections.length > 0) return 'Not checked yet.'
  if (facts.watched.length > 0) return 'No unreviewed items in this recent list.'
  return 'Connect email to check your inbox.'
}

function problemOf({ error, isUnmonitored, waiting }: Facts): string | null {
  if (!error && waiting === 0) return null
  if (isUnmonitored) return 'Monitoring status unavailable'
  if (waiting === 0) return 'Activity needs attention'
  return `${waiting} ${waiting === 1 ? 'inbox' : 'inboxes'} need a monitoring check`
}

function badgeOf(activity: EmailActivity | undefined, latest: EmailCheckRun | undefined): string {
  const waiting = activity?.to_review ?? 0
  if (waiting > 0) return `${waiting} to review`
  return latest ? `${latest.summary.fetched} ${latest.is_search ? 'found' : 'checked'}` : ''
}
