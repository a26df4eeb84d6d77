import { useClock } from '../../../kit/data/index.ts'
import { formatDateTime } from '../../../lib/time.ts'
import { getWatchEndLabel, getWatchOptions, type PriorityWatch } from './watches.ts'
import { formatWatchTarget } from './watchTargets.ts'

/** Lists what a priority watch looks for, where, and how it alerts the user. */
export function PriorityWatchDetails({ watch }: { watch: PriorityWatch }) {
  const { topic, inboxes, all_accounts, expires_at } = getWatchOptions(watch)
  const expiry = useClock(60_000, (now) => getWatchEndLabel(expires_at, now))
  const channels = [watch.email_enabled && 'Email', watch.phone_enabled && 'Phone'].filter(Boolean)
  const lastMatch = formatDateTime(watch.last_matched_at)
  const lines = [
    `${channels.join(' + ')} · source: ${watch.source_type}`,
    watch.targets
      // The topic has its own line below.
      .filter(({ target_type }) => target_type !== 'topic' || !topic)
      .map(formatWatchTarget)
      .join(' · '),
    topic && `Topic: ${topic}`,
    all_accounts
      ? 'All my inboxes, including future connections'
      : inboxes.length > 0 && `Inbox: ${inboxes.join(', ')}`,
    expiry && `${expiry}: ${formatDateTime(expires_at)}`,
    `Matched ${watch.match_count} time(s)${lastMatch && ` · last ${lastMatch}`}`,
    SWITCH_LABELS.map(([name, label]) => `${label}: ${watch[name] ? 'on' : 'off'}`).join(' · '),
  ]
  return lines.filter(Boolean).map((line) => (
    <span key={String(line)} className="qv-watch-line">
      {line}
    </span>
  ))
}

/** The switches of the form with shorter labels. */
const SWITCH_LABELS = [
  ['force_top_priority', 'Top priority'],
  ['bell_alert_enabled', 'Bell'],
  ['email_alert_enabled', 'Email alert'],
  ['assistant_bell_alert_enabled', 'Away bell'],
  ['assistant_email_alert_enabled', 'Away email'],
] as const
