import type { Period } from '../../lib/period.ts'
import {
  anyId,
  dateWithoutTime,
  flag,
  number,
  object,
  oneOf,
  optional,
  text,
  textId,
  type Read,
} from '../../lib/read.ts'
import { formatLocalIsoDate } from '../../lib/time.ts'

export type Id = number | string

export const readEntry = object({
  id: anyId,
  worker_name: text,
  project_name: text,
  hours: number,
  /** The date can include a time, for example "2025-03-05 14:00:00". */
  work_date: text,
  description: text,
  source: text,
})

export type TimeEntry = Read<typeof readEntry>

export const readTimer = object({ project_name: text, started_at: text })

export type RunningTimer = Read<typeof readTimer>

export const readWorker = object({
  id: anyId,
  display_name: text,
  user_id: optional(anyId),
  is_archived: flag,
})

export type TimeWorker = Read<typeof readWorker>

/** An alias of a worker: a name in imported time entries, and the worker to whom it belongs. */
export const readWorkerMap = object({
  id: anyId,
  external_name: text,
  display_name: text,
  source: text,
  is_archived: flag,
})

export type WorkerMap = Read<typeof readWorkerMap>

/** An alias of a project, like those of workers. */
export const readProjectMap = object({
  id: anyId,
  external_project: text,
  display_project: text,
  source: text,
})

export type ProjectMap = Read<typeof readProjectMap>

export const readBudget = object({
  id: anyId,
  project_name: text,
  budget_hours: number,
  hours_used: number,
  percent_used: number,
  period: oneOf('all_time', 'weekly', 'monthly'),
})

export type HourBudget = Read<typeof readBudget>

export type BudgetPeriod = HourBudget['period']

export const BUDGET_PERIODS: { value: BudgetPeriod; label: string }[] = [
  { value: 'all_time', label: 'All Time' },
  { value: 'weekly', label: 'Weekly' },
  { value: 'monthly', label: 'Monthly' },
]

export interface TimeSource {
  key: 'harvest' | 'upwork' | 'paymo'
  name: string
  statusUrl: string
  /**
   * URL for connecting the time tracking tool by signing in. Tools without this URL need an API
   * key.
   */
  signIn?: string
}

export const TIME_SOURCES: readonly TimeSource[] = [
  {
    key: 'harvest',
    name: 'Harvest',
    statusUrl: '/api/integrations/harvest/status',
    signIn: '/integrations/harvest/connect',
  },
  { key: 'upwork', name: 'Upwork', statusUrl: '/api/upwork/status', signIn: '/auth/upwork' },
  { key: 'paymo', name: 'Paymo', statusUrl: '/api/paymo/status' },
]

export const PAYMO_APP = 'https://app.paymoapp.com'

export const readSource = object({
  status: (value) => text(value) || 'disconnected',
  last_synced: text,
  oauth_configured: flag,
})

export type SourceStatus = Read<typeof readSource>

export const readScore = object({
  worker_name: textId,
  variance_pct: number,
  total_hours: number,
  total_entries: number,
  avg_hours_per_entry: number,
  team_avg_hours_per_entry: number,
  rabbit_hole_count: number,
})

export type WorkerScore = Read<typeof readScore>

export const readTimeFlag = object({
  id: anyId,
  flag_type: text,
  worker_name: text,
  project_name: text,
  work_date: dateWithoutTime,
  status: text,
  flag_reason: text,
  baseline_min: optional(number),
  baseline_max: optional(number),
  baseline_source: text,
})

export type TimeFlag = Read<typeof readTimeFlag>

export interface EntryFilters {
  worker: string
  project: string
  source: string
  from: string
  to: string
}

export const NO_FILTERS: EntryFilters = { worker: '', project: '', source: '', from: '', to: '' }

export const hasActiveFilters = (filters: EntryFilters) => Object.values(filters).some(Boolean)

/**
 * Returns the dates between which entries are loaded. A date in the filters replaces the start or
 * end of the displayed week.
 */
export const getEntryDateRange = ({ from, to }: EntryFilters, week: Period) => ({
  from: from || week.start,
  to: to || week.end,
})

export interface EntryDraft {
  worker: string
  project: string
  hours: number | null
  date: string
  description: string
}

export const getNewTimeEntryDraft = (): EntryDraft => ({
  worker: '',
  project: '',
  hours: null,
  date: formatLocalIsoDate(new Date()),
  description: '',
})

export const toTimeEntryDraft = (entry: TimeEntry): EntryDraft => ({
  worker: entry.worker_name,
  project: entry.project_name,
  hours: entry.hours,
  date: entry.work_date.slice(0, 10),
  description: entry.description,
})

export const isTimeFlagOpen = ({ status }: TimeFlag) => status === 'open'

/** Returns the names sorted, without duplicates and empty ones. */
export const sortUniqueNames = (names: readonly (string | null | undefined)[]): string[] =>
  [...new Set(names.filter((name) => typeof name === 'string' && name !== ''))]
    .map(String)
    .toSorted((a, b) => a.localeCompare(b))
