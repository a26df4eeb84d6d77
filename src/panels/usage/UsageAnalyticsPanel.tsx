/*
 * Loads the usage statistics once and shows them in two tabs. `UsageAnalyticsPanel` owns the load
 * state and the selected tab; `RecordOrStatus` calls its child function with the data, which then
 * goes to `UsageOverview` or `UserActivityTable`. Switching tabs changes only what is rendered
 * from the same data. The account totals stand above both tabs.
 */
import { useState } from 'react'
import { usePanelAdapter } from '../../kit/context/index.ts'
import { useIncrementallyRenderedList, useLoad } from '../../kit/data/index.ts'
import type { PanelProps } from '../../kit/panels/index.ts'
import {
  Badge,
  HintText,
  LoadMoreAtListEnd,
  PanelFrame,
  PanelTabs,
  RecordOrStatus,
  Section,
  StatisticCard,
  StatisticCards,
  Table,
  useIsPhone,
  type Column,
} from '../../kit/ui/index.ts'
import { formatCount, formatCountWithNoun } from '../../lib/text.ts'
import { formatDateTime, parseTimeFromService, formatTimeAgo } from '../../lib/time.ts'
import {
  getUserActivityBadge,
  loadUsageDashboard,
  getRoleTone,
  type UserActivity,
} from './usage.ts'
import { UsageOverview } from './UsageOverview.tsx'
import './usage.css'

/**
 * `as const` keeps the literal types of the values. They have to match the type of the `view`
 * state below, which the tabs set directly.
 */
const VIEWS = [
  { value: 'overview', label: 'Overview' },
  { value: 'users', label: 'Users' },
] as const

/** Statistics about how the account uses the assistant. */
export default function UsageAnalyticsPanel(props: PanelProps) {
  const isPhone = useIsPhone()
  const [view, setView] = useState<'overview' | 'users'>('overview')
  // One request serves both tabs. Its state also drives the note, the refresh button and the
  // placeholder in the body.
  const load = useLoad(['usage'], loadUsageDashboard, { reloadOnPageReturn: true })
  usePanelAdapter({ view, loading: load.loading })
  // A time without a zone is read as local time. If there is no time to show, the note falls back
  // to the text below.
  const updatedAt = formatDateTime(load.data?.generated_at, { ifNoZone: 'local' })
  const fallbackNote = load.loading ? 'Loading…' : 'Account-wide stats for admins'
  // The tabs are in the subheader, outside `RecordOrStatus`, so they can be used before the data
  // has arrived. On a phone, the section with the totals starts collapsed, which is why two of
  // today's figures are repeated above it. A figure that is changed in one place has to be changed
  // in the other.
  return (
    <PanelFrame
      {...props}
      toolGroup="connections"
      icon="chart"
      title="Usage & Analytics"
      note={updatedAt ? `Last updated: ${updatedAt}` : fallbackNote}
      noteLabel="Usage update information"
      closeLabel="Close"
      onRefresh={() => void load.reload()}
      refreshing={load.refreshing}
      scrollKey={view}
      bodyTakesFocus={view === 'overview' && !isPhone}
      subheader={<PanelTabs label="Usage view" value={view} options={VIEWS} onChange={setView} />}
    >
      <RecordOrStatus loadState={load} shape="cards">
        {(data) => (
          <>
            {isPhone && (
              <StatisticCards>
                <StatisticCard label="Active today" value={formatCount(data.activeToday)} />
                <StatisticCard label="Messages today" value={formatCount(data.messagesToday)} />
              </StatisticCards>
            )}
            <Section title="Account totals" isCollapsedOnPhone toolGroup="phone-service">
              <StatisticCards className="qv-usage-totals">
                <StatisticCard label="Total Users" value={formatCount(data.totalUsers)} />
                <StatisticCard
                  label="Active Today"
                  tone="success"
                  value={formatCount(data.activeToday)}
                />
                <StatisticCard
                  label="Active This Week"
                  tone="info"
                  value={formatCount(data.activeThisWeek)}
                />
                <StatisticCard label="New This Week" value={formatCount(data.newUsersThisWeek)} />
                <StatisticCard
                  label="Messages Today"
                  tone="accent"
                  value={formatCount(data.messagesToday)}
                />
                <StatisticCard
                  label="Messages This Week"
                  tone="accent"
                  value={formatCount(data.messagesThisWeek)}
                />
                <StatisticCard
                  label="Messages This Month"
                  tone="accent"
                  value={formatCount(data.messagesThisMonth)}
                />
              </StatisticCards>
            </Section>
            {view === 'overview' ? (
              <UsageOverview data={data} />
            ) : (
              <UserActivityTable users={data.users} />
            )}
          </>
        )}
      </RecordOrStatus>
    </PanelFrame>
  )
}

/**
 * Defined outside the component, so the table gets the same array on each render. The cells depend
 * on nothing but their own entry.
 */
const COLUMNS: Column<UserActivity>[] = [
  {
    name: 'User',
    cell: ({ name }) => name,
    note: ({ email }) => (
      <HintText as="div">
        <span className="qv-usage-email">{email}</span>
      </HintText>
    ),
  },
  {
    name: 'Role',
    // The tone is chosen from the role as the service sent it; only the displayed text is in
    // capitals.
    cell: ({ role }) => (
      <Badge pill tone={getRoleTone(role)}>
        {role.toUpperCase()}
      </Badge>
    ),
  },
  { name: 'Company', cell: ({ company_name }) => company_name || '-' },
  { name: 'Last Active', cell: ({ last_active }) => formatLastActive(last_active) },
  {
    name: 'Messages (7d)',
    align: 'end',
    // Bold makes active users stand out. A count of 0 is shown as a plain "0".
    cell: ({ messages_week: count }) => (count > 0 ? <b>{formatCount(count)}</b> : '0'),
  },
  {
    name: 'Status',
    align: 'center',
    // Label and tone come from the same lookup, so the text and the color of a status can't
    // diverge.
    cell({ status }) {
      const { label, tone } = getUserActivityBadge(status)
      return <Badge tone={tone}>{label}</Badge>
    },
  },
]

/**
 * Tries three results in order: a relative time if the text can be parsed, the text itself if it
 * can't, and "Never" if it is empty. An unexpected format therefore stays visible instead of
 * looking like a user who was never active.
 */
function formatLastActive(time: string): string {
  const date = parseTimeFromService(time, { ifNoZone: 'local' })
  return date ? formatTimeAgo(date) : time || 'Never'
}

/**
 * Lists the users in steps: the hook decides how many are rendered so far, and `LoadMoreAtListEnd`
 * extends the same list at its end.
 */
function UserActivityTable({ users }: { users: readonly UserActivity[] }) {
  // Has to stay above the early return, because React needs the same hooks in the same order on
  // each render, including when the list goes from empty to filled.
  const renderedUsers = useIncrementallyRenderedList(users, 'users')
  if (users.length === 0) return <p>No users in this account yet.</p>
  // The count in the header is that of all users, not of the rows rendered so far.
  return (
    <Section
      collapsible="never"
      icon="person"
      title="User Activity"
      endContent={formatCountWithNoun(users.length, 'user')}
    >
      <Table
        label="User Activity"
        entries={renderedUsers.items}
        columns={COLUMNS}
        getName={({ name }) => name}
      />
      <LoadMoreAtListEnd list={renderedUsers} />
    </Section>
  )
}
