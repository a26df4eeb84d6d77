/*
 * Presents the usage data that its parent has loaded, as a series of sections that can be
 * collapsed on a phone. `UsageOverview` splits the data and gives each part to a small component
 * that knows only its own share. Nothing is fetched or changed here. Missing data is handled per
 * section, with a sentence in place of the chart, list or figures.
 */
import type { ReactNode } from 'react'
import {
  HintText,
  List,
  Notice,
  ProgressBar,
  Row,
  Section,
  StatisticCard,
  StatisticCards,
  useIsPhone,
} from '../../kit/ui/index.ts'
import type { IconChoice } from '../../kit/icons/index.ts'
import { formatCount, formatCountWithNoun } from '../../lib/text.ts'
import { formatDateTime } from '../../lib/time.ts'
import { getBarHeights, type UsageDashboardData } from './usage.ts'

interface UsageSectionProps {
  title: string
  icon: IconChoice
  /**
   * Only the message volume sets this, so that one section is open from the start.
   */
  initiallyOpen?: boolean
  children: ReactNode
}

/**
 * Gives the sections of the overview the same folding behavior and color group, so that callers
 * pass just what differs.
 */
const UsageSection = (props: UsageSectionProps) => (
  <Section collapsible="phone" toolGroup="phone-service" {...props} />
)

export function UsageOverview({ data }: { data: UsageDashboardData }) {
  const { trend, memoryStats, bugStats, topUsers, workspaceActivity: activity } = data
  // The busiest user fills the bar, and the others are measured against that: counts of 40 and 10
  // give 100 and 25. The 1 keeps the divisor above zero, so if all counts are 0, the bars get 0
  // instead of NaN. It also covers an empty list, for which `Math.max` would return -Infinity.
  const maxMessages = Math.max(1, ...topUsers.map(({ message_count }) => message_count))
  // Bug reports disappear entirely if they are disabled, whereas the memory section stays and says
  // so itself. The keys of the top users include the index, because two users can have the same
  // name. In the activity list, only the first word of a name is shown, so "Ann Lee" becomes
  // "Ann", and an empty name becomes "User". A time that can't be formatted is shown as received,
  // or as "-" if it is empty.
  return (
    <>
      <UsageSection title="Message Volume (14 Days)" icon="chart" initiallyOpen>
        <MessageVolumeChart trend={trend} />
      </UsageSection>
      <div className="qv-usage-pair">
        <UsageSection title="Memory System" icon="bulb">
          <AiMemoryStats memory={memoryStats} />
        </UsageSection>
        {bugStats.enabled && (
          <UsageSection title="Bug Reports" icon="warning">
            <BugStats bugs={bugStats} />
          </UsageSection>
        )}
      </div>
      <UsageSection title="Top Users (7 Days)" icon="person">
        {topUsers.length === 0 && <p>No activity yet</p>}
        {topUsers.map(({ name, message_count: count }, index) => (
          // oxlint-disable-next-line react/no-array-index-key
          <div key={`${name} ${index}`} className="qv-usage-user">
            <span>{name}</span>
            <span>{formatCountWithNoun(count, 'message')}</span>
            <ProgressBar label={name} value={(count / maxMessages) * 100} />
          </div>
        ))}
      </UsageSection>
      <UsageSection title="Workspace Activity" icon="clock">
        <HintText>
          Workplace activity only. Chat content, filenames, and tool details are not shown.
        </HintText>
        {activity.length === 0 ? (
          <p>No workspace activity yet</p>
        ) : (
          <List>
            {activity.map(({ activity_id, occurred_at, name, role, activity_label }) => (
              <Row
                key={activity_id}
                title={
                  <>
                    <b className="qv-usage-name">{name.split(' ')[0] || 'User'}</b>{' '}
                    <small>{role.toUpperCase()}</small> · {activity_label}
                  </>
                }
                endContent={
                  formatDateTime(occurred_at, { year: false, ifNoZone: 'local' }) ||
                  occurred_at ||
                  '-'
                }
              />
            ))}
          </List>
        )}
      </UsageSection>
    </>
  )
}

function MessageVolumeChart({ trend }: Pick<UsageDashboardData, 'trend'>) {
  // Called before the early return, so that the order of hooks stays the same when the trend is
  // empty.
  const isPhone = useIsPhone()
  if (trend.length === 0) return <p>No message data for the last 14 days.</p>
  // Has one height per day in the order of `trend`, since the bars below look it up by index.
  const heights = getBarHeights(trend.map(({ count }) => count))
  // Thins out the dates on a phone, where they wouldn't all fit. For 14 days, the labels at 0, 4,
  // 8 and 13 remain. The last day is labeled whatever the length.
  const hasDateLabel = (index: number) => [0, 4, 8, trend.length - 1].includes(index)
  // `|| undefined` removes the `data-hidden` attribute from labels that are shown; React would
  // write false as the text "false", and the attribute would still be present. The phone also gets
  // the counts as a list, since otherwise they appear only in the tooltips of the bars.
  return (
    <>
      <ol className="qv-usage-trend">
        {trend.map(({ date, count }, index) => (
          <li key={date} title={`${date}: ${count} messages`}>
            <i style={{ height: heights[index] }} />
            <small data-hidden={(isPhone && !hasDateLabel(index)) || undefined}>{date}</small>
          </li>
        ))}
      </ol>
      {isPhone && (
        <Section title="Daily message counts" isCollapsedOnPhone toolGroup="phone-service">
          <dl className="qv-usage-days">
            {trend.map(({ date, count }) => (
              <div key={date}>
                <dt>{date}</dt>
                <dd>{formatCount(count)}</dd>
              </div>
            ))}
          </dl>
        </Section>
      )}
    </>
  )
}

function AiMemoryStats({ memory }: { memory: UsageDashboardData['memoryStats'] }) {
  if (!memory.enabled) return <p>Memory system not available</p>
  // Takes the first three in the order received, without sorting them. A shorter list is used as
  // it is, and an empty one also drops the heading below.
  const topUsers = memory.top_users.slice(0, 3)
  return (
    <>
      <StatisticCards>
        <StatisticCard label="Total Memories" tone="accent" value={formatCount(memory.total)} />
        <StatisticCard label="New (7 Days)" tone="accent" value={formatCount(memory.this_week)} />
      </StatisticCards>
      {topUsers.length > 0 && (
        <>
          <HintText>Top Users by Memory</HintText>
          <dl className="qv-usage-days">
            {topUsers.map(({ name, memory_count }) => (
              <div key={name}>
                <dt>{name}</dt>
                <dd>{formatCount(memory_count)}</dd>
              </div>
            ))}
          </dl>
        </>
      )}
    </>
  )
}

/**
 * Relies on `UsageOverview` to check `enabled` first, unlike `AiMemoryStats`, which checks it
 * itself.
 */
function BugStats({ bugs }: { bugs: UsageDashboardData['bugStats'] }) {
  const { critical } = bugs
  // Critical bugs are emphasized twice, by the tone of the card and by the notice. At 0, the card
  // stays but is neutral, and the notice is left out.
  return (
    <>
      <StatisticCards>
        <StatisticCard label="New" tone="info" value={formatCount(bugs.new)} />
        <StatisticCard label="Open" tone="warning" value={formatCount(bugs.open)} />
        <StatisticCard label="Fixed" tone="success" value={formatCount(bugs.resolved)} />
        <StatisticCard
          label="Critical"
          tone={critical > 0 ? 'error' : undefined}
          value={formatCount(critical)}
        />
      </StatisticCards>
      {critical > 0 && (
        <Notice tone="error">{formatCountWithNoun(critical, 'critical bug')} need attention</Notice>
      )}
    </>
  )
}
