import type { Tone } from '../../kit/ui/index.ts'
import { createHttpClient } from '../../lib/http.ts'
import { flag, id, list, number, object, text, type Read } from '../../lib/read.ts'

const readUsage = object({
  generated_at: text,
  totalUsers: number,
  activeToday: number,
  activeThisWeek: number,
  newUsersThisWeek: number,
  messagesToday: number,
  messagesThisWeek: number,
  messagesThisMonth: number,
  trend: list(object({ date: text, count: number })),
  memoryStats: object({
    enabled: flag,
    total: number,
    this_week: number,
    top_users: list(object({ name: text, memory_count: number })),
  }),
  bugStats: object({
    enabled: flag,
    new: number,
    open: number,
    resolved: number,
    critical: number,
  }),
  topUsers: list(object({ name: text, message_count: number })),
  workspaceActivity: list(
    object({ activity_id: text, occurred_at: text, name: text, role: text, activity_label: text }),
  ),
  users: list(
    object({
      id,
      name: text,
      email: text,
      role: text,
      company_name: text,
      last_active: text,
      messages_week: number,
      status: text,
    }),
  ),
})

export type UsageDashboardData = Read<typeof readUsage>
export type UserActivity = UsageDashboardData['users'][number]

const request = createHttpClient({
  errorMessageSources: ['error'],
  fallbackMessage: 'Failed to load dashboard',
})

export const loadUsageDashboard = (signal?: AbortSignal) =>
  request('/api/admin/dashboard/data', { signal, read: readUsage })

interface ActivityState {
  label: string
  tone: Tone
}

const INACTIVE: ActivityState = { label: 'Inactive', tone: 'neutral' }

const USER_ACTIVITY_STATES: Record<string, ActivityState> = {
  active: { label: 'Active', tone: 'success' },
  recent: { label: 'Recent', tone: 'info' },
  idle: { label: 'Idle', tone: 'warning' },
  inactive: INACTIVE,
  invited: { label: 'Invited', tone: 'error' },
}
export const getUserActivityBadge = (status: string) => USER_ACTIVITY_STATES[status] ?? INACTIVE

const ROLE_TONES: Record<string, Tone> = { admin: 'error', staff: 'info', client: 'success' }
export const getRoleTone = (role: string): Tone => ROLE_TONES[role] ?? 'neutral'

/**
 * Returns the heights of the chart's bars in pixels. Days without messages have a small bar, too.
 */
export function getBarHeights(counts: readonly number[]): number[] {
  const maxCount = Math.max(1, ...counts)
  return counts.map((count) => Math.max(4, Math.round((count / maxCount) * 120)))
}
