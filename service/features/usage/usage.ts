/*
 * Serves the figures of the administrators' dashboard, calculated anew for each request. Users and
 * bug reports are counted from the current data of their features, while message and activity
 * figures come from the constants below. The user list comes from `users`, which leaves out super
 * admins but includes archived users and users on hold. The time of last activity is shared with
 * the assistant's topic about users, so both give the same answer.
 */
import {
  getIsoTimeMinutesAgo,
  formatDayFromNow,
  formatLocalSqlDateTime,
} from '../../company/dates.ts'
import { refuse, type World } from '../../world/world.ts'
import session, { isAdmin } from '../app/session.ts'
import bugReports from '../bug-reports/bugReports.ts'
import type { Login } from '../users/sample.ts'
import users from '../users/users.ts'

/**
 * One count per day, oldest first, with today last. The trend relies on this order: of the 14
 * values, index 0 gets the date 13 days ago and index 13 gets today's.
 */
const DAILY_MESSAGES = [31, 44, 12, 0, 38, 52, 47, 41, 36, 9, 3, 49, 58, 22]
const ACTIVITY_LABELS = [
  'Finished a daily task',
  'Saved an estimate',
  'Answered a service request',
  'Added a contact',
]

/**
 * Derives the time from the user's position, so callers must pass the index in the same list to
 * get matching results. Index 0 gives 9 minutes ago and index 2 gives 809 minutes ago. Users who
 * aren't active get null.
 */
export const getSampleLastActiveTime = (
  { account_status }: Pick<Login, 'account_status'>,
  userIndex: number,
) => (account_status === 'active' ? getIsoTimeMinutesAgo(9 + userIndex * 400) : null)

/**
 * Endpoint with statistics for administrators about the use of the assistant. They don't contain
 * any message texts.
 */
export default function usage(world: World) {
  world.on('GET /api/admin/dashboard/data', () => {
    if (!isAdmin(world.use(session)))
      throw refuse(403, 'Only administrators can see how the account is used.')
    const people = world.use(users).all()
    const bugs = world.use(bugReports).all()
    // Accepts several statuses, because a new bug also counts as open.
    const countBugsWithStatus = (...statuses: string[]) =>
      bugs.filter(({ status }) => statuses.includes(status)).length
    // `days` must be at least 1, since `slice(-0)` would return the whole list. With 1 the result
    // is 22, and with 7 it is 218.
    const countRecentMessages = (days: number) =>
      DAILY_MESSAGES.slice(-days).reduce((all, each) => all + each, 0)
    const activeUsers = people.filter(({ account_status }) => account_status === 'active')
    // The activities go round the active users by remainder, so a short list repeats names. If
    // nobody is active, the remainder is `NaN`, the lookup finds nothing, and name and role are
    // left empty.
    return {
      generated_at: new Date().toISOString(),
      totalUsers: people.length,
      activeToday: Math.min(3, activeUsers.length),
      activeThisWeek: activeUsers.length,
      newUsersThisWeek: people.filter(({ account_status }) => account_status === 'on_hold').length,
      messagesToday: countRecentMessages(1),
      messagesThisWeek: countRecentMessages(7),
      messagesThisMonth: countRecentMessages(14) * 2 + 1034,
      trend: DAILY_MESSAGES.map((messages, index) => ({
        date: formatDayFromNow(index - DAILY_MESSAGES.length + 1),
        count: messages,
      })),
      memoryStats: {
        enabled: true,
        total: 1284,
        this_week: 37,
        top_users: activeUsers.slice(0, 3).map(({ name }, index) => ({
          name,
          memory_count: 420 - index * 130,
        })),
      },
      bugStats: {
        enabled: true,
        new: countBugsWithStatus('new'),
        open: countBugsWithStatus('new', 'in_progress'),
        resolved: countBugsWithStatus('resolved'),
        critical: bugs.filter(
          ({ severity, status }) =>
            severity === 'critical' && ['new', 'in_progress'].includes(status),
        ).length,
      },
      topUsers: activeUsers.slice(0, 4).map(({ name }, index) => ({
        name,
        message_count: 96 - index * 22,
      })),
      workspaceActivity: ACTIVITY_LABELS.map((activity_label, index) => ({
        activity_id: `a${index}`,
        occurred_at: formatLocalSqlDateTime(getIsoTimeMinutesAgo(14 + index * 55)),
        name: activeUsers[index % activeUsers.length]?.name ?? '',
        role: activeUsers[index % activeUsers.length]?.role ?? '',
        activity_label,
      })),
      users: people.map((person, index) => ({
        id: person.id,
        name: person.name,
        email: person.email,
        role: person.role,
        company_name: person.role === 'client' ? '' : 'Brightwater Roofing',
        last_active: getSampleLastActiveTime(person, index) ?? '',
        messages_week: person.account_status === 'active' ? 96 - index * 17 : 0,
        status: { active: 'active', on_hold: 'invited' }[person.account_status] ?? 'inactive',
      })),
    }
  })
}
