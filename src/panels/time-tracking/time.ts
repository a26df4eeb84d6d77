import type { Tone } from '../../kit/ui/index.ts'
import { createHttpClient } from '../../lib/http.ts'
import type { Period } from '../../lib/period.ts'
import {
  anyId,
  dateWithoutTime,
  flag,
  list,
  optional,
  number,
  oneOf,
  object,
  text,
  textId,
  type Read,
} from '../../lib/read.ts'
import { createIdempotentClient } from '../../lib/retryIds.ts'
import { formatCountWithNoun } from '../../lib/text.ts'
import { formatDate, formatLocalIsoDate, parseTimeFromService } from '../../lib/time.ts'
import { path } from '../../lib/urls.ts'
import { addDaysToIsoDate, isIsoDate } from '../../lib/timeZones.ts'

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

const readTimer = object({ project_name: text, started_at: text })

export type RunningTimer = Read<typeof readTimer>

const readWorker = object({
  id: anyId,
  display_name: text,
  user_id: optional(anyId),
  is_archived: flag,
})

export type TimeWorker = Read<typeof readWorker>

/** Assigns a person's name in imported time entries to a worker. */
const readWorkerMap = object({
  id: anyId,
  external_name: text,
  display_name: text,
  source: text,
  is_archived: flag,
})

export type WorkerMap = Read<typeof readWorkerMap>

const readProjectMap = object({
  id: anyId,
  external_project: text,
  display_project: text,
  source: text,
})

export type ProjectMap = Read<typeof readProjectMap>

const readBudget = object({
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

const readSource = object({
  status: (value) => text(value) || 'disconnected',
  last_synced: text,
  oauth_configured: flag,
})

export type SourceStatus = Read<typeof readSource>

const readScore = object({
  worker_name: textId,
  variance_pct: number,
  total_hours: number,
  total_entries: number,
  avg_hours_per_entry: number,
  team_avg_hours_per_entry: number,
  rabbit_hole_count: number,
})

export type WorkerScore = Read<typeof readScore>

const readFlag = object({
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

export type TimeFlag = Read<typeof readFlag>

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

export const getNewTimeEntryDraft = (worker = ''): EntryDraft => ({
  worker,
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

const request = createHttpClient({
  base: '/api/time-entries',
  sendsXhrHeader: true,
  errorMessageSources: ['error'],
  fallbackMessage: (status) => `HTTP ${status}`,
})
const integrationRequest = createHttpClient({
  sendsXhrHeader: true,
  errorMessageSources: ['error'],
  fallbackMessage: (status) => `HTTP ${status}`,
})

const idempotentRequest = createIdempotentClient(request)

export async function loadEntries(
  { worker, project, source, from, to }: EntryFilters,
  signal?: AbortSignal,
): Promise<TimeEntry[]> {
  const selectedFilters = {
    worker: worker || null,
    project: project || null,
    source: source || null,
  }
  const { entries } = await request('', {
    query: { ...selectedFilters, from, to },
    signal,
    read: object({ entries: list(readEntry) }),
  })
  return entries
}

/** A time entry as its form has last loaded or saved it. */
export interface KnownEntry {
  id: Id
  draft: EntryDraft
}

/**
 * Loads the latest version of a time entry, even if it isn't in the displayed week. If it isn't
 * found, returns the version that the form knows. If the entry was deleted, saving it will report
 * that.
 */
export async function loadLatestTimeEntryDraft({ id, draft }: KnownEntry): Promise<EntryDraft> {
  if (!isIsoDate(draft.date)) return draft
  const [from, to] = [addDaysToIsoDate(draft.date, -31), addDaysToIsoDate(draft.date, 31)]
  const entries = await loadEntries({ ...NO_FILTERS, from, to })
  const entry = entries.find((it) => it.id === id)
  return entry ? toTimeEntryDraft(entry) : draft
}

export const addTimeEntry = (draft: EntryDraft) =>
  idempotentRequest.create('', { json: getTimeEntryRequestBody(draft) })

export const changeTimeEntry = (id: Id, draft: EntryDraft) =>
  request(path`/${id}`, { method: 'PATCH', json: getTimeEntryRequestBody(draft) })

const getTimeEntryRequestBody = (draft: EntryDraft) => ({
  worker_name: draft.worker.trim(),
  project_name: draft.project.trim(),
  hours: draft.hours,
  entry_date: draft.date,
  description: draft.description.trim() || null,
})

export const deleteEntry = (id: Id) => request(path`/${id}`, { method: 'DELETE' })

/** Loads the running timer. `timer` is null if none is running. */
export const loadRunningTimer = (signal: AbortSignal) =>
  request('/timer', { signal, read: object({ timer: optional(readTimer) }) })

/**
 * Starts a timer for a project. If the response is lost, a retry in the same form repeats the
 * request. `formOpenedAt` identifies the form.
 */
export const startTimer = (projectName: string, formOpenedAt: number) => {
  const json = { project_name: projectName.trim() }
  return idempotentRequest.update('/timer/start', {
    changedItem: 'timer',
    json,
    identity: [json, formOpenedAt],
  })
}

export const stopTimer = ({ started_at }: RunningTimer) =>
  idempotentRequest.update('/timer/stop', { changedItem: 'timer', identity: started_at })

const buildIncludeArchivedQuery = (includeArchived: boolean) => ({
  include_archived: includeArchived ? 1 : 0,
})

export async function loadWorkers(includeArchived: boolean, signal: AbortSignal) {
  const read = object({ workers: list(readWorker) })
  return (
    await request('/workers', { query: buildIncludeArchivedQuery(includeArchived), signal, read })
  ).workers
}

export async function loadAliases(includeArchived: boolean, signal: AbortSignal) {
  const [workers, projects] = await Promise.all([
    request('/worker-maps', {
      query: buildIncludeArchivedQuery(includeArchived),
      signal,
      read: object({ maps: list(readWorkerMap) }),
    }),
    request('/project-maps', { signal, read: object({ maps: list(readProjectMap) }) }),
  ])
  return { workers: workers.maps, projects: projects.maps }
}

export async function loadWorkerMergeSuggestions(name: string, signal: AbortSignal) {
  const read = object({ suggestions: list(object({ id: anyId, display_name: text })) })
  return (await request('/workers/suggest-merge', { query: { name }, signal, read })).suggestions
}

export const mergeWorkers = (from_name: string, into_id: Id) =>
  idempotentRequest.create('/workers/merge', { json: { from_name, into_id } })

export const archiveWorker = (id: Id) => request(path`/workers/${id}/archive`, { method: 'POST' })
export const restoreWorker = (id: Id) => request(path`/workers/${id}/unarchive`, { method: 'POST' })

export const renameWorkerOfAlias = (id: Id, name: string) =>
  request(path`/worker-maps/${id}`, { method: 'PUT', json: { display_name: name } })
export const renameProjectOfAlias = (id: Id, name: string) =>
  request(path`/project-maps/${id}`, { method: 'PUT', json: { display_project: name } })
export const removeWorkerAlias = (id: Id) => request(path`/worker-maps/${id}`, { method: 'DELETE' })
export const removeProjectAlias = (id: Id) =>
  request(path`/project-maps/${id}`, { method: 'DELETE' })

export const loadBudgets = async (signal: AbortSignal) =>
  (await request('/budgets', { signal, read: object({ budgets: list(readBudget) }) })).budgets

export const addBudget = (project: string, budget_hours: number, period: BudgetPeriod) =>
  idempotentRequest.create('/budgets', {
    json: { project_name: project.trim(), budget_hours, period },
  })
export const changeBudget = (id: Id, budget_hours: number, period: BudgetPeriod) =>
  request(path`/budgets/${id}`, { method: 'PUT', json: { budget_hours, period } })
export const removeBudget = (id: Id) => request(path`/budgets/${id}`, { method: 'DELETE' })

export interface TimeSource {
  key: 'harvest' | 'upwork' | 'paymo'
  name: string
  status: string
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
    status: '/api/integrations/harvest/status',
    signIn: '/integrations/harvest/connect',
  },
  { key: 'upwork', name: 'Upwork', status: '/api/upwork/status', signIn: '/auth/upwork' },
  { key: 'paymo', name: 'Paymo', status: '/api/paymo/status' },
]

export const PAYMO_APP = 'https://app.paymoapp.com'

export const loadTimeSourceStatus = ({ status }: TimeSource, signal: AbortSignal) =>
  integrationRequest(status, { signal, read: readSource })

const KEY_REFUSED = 'Paymo connection failed — check your API key.'

export async function connectPaymo(apiKey: string): Promise<void> {
  const json = { api_key: apiKey.trim() }
  await integrationRequest('/api/paymo/connect', {
    method: 'POST',
    json,
    isSuccess: ({ status }) => status === 'connected',
    errorMessageSources: ['message', 'error'],
    fallbackMessage: (status) => (status < 300 ? KEY_REFUSED : `HTTP ${status}`),
  })
}

export const disconnectPaymo = () => integrationRequest('/api/paymo/disconnect', { method: 'POST' })

/**
 * Imports hours from the connected tools, and returns the number of imported entries. If the
 * response is lost, the next click repeats the same request, unless the tools already report a
 * newer sync.
 */
export async function importHoursFromConnectedApps(
  lastSyncTimes: readonly (string | undefined)[],
): Promise<number> {
  const read = object({ entries_synced: number })
  return (await idempotentRequest.create('/sync', { identity: lastSyncTimes, read })).entries_synced
}

/**
 * Returns the URL for exporting entries. The export covers the dates in the filters, not the
 * displayed week.
 */
export function getTimeEntriesExportUrl({ from, to }: EntryFilters): string {
  const selectedDates = Object.entries({ from, to }).filter(([, day]) => day)
  const query = new URLSearchParams(selectedDates).toString()
  return `/api/time-entries/export${query && `?${query}`}`
}

export async function loadWorkerScoresAndFlags(month: string, signal: AbortSignal) {
  const [performance, flagged] = await Promise.all([
    request('/performance', {
      query: { month },
      signal,
      read: object({ scores: list(readScore) }),
    }),
    request('/flags', { signal, read: object({ flags: list(readFlag) }) }),
  ])
  return { scores: performance.scores, flags: flagged.flags }
}

export const dismissTimeFlag = (id: Id) =>
  request(path`/flags/${id}/dismiss`, {
    method: 'POST',
    fallbackMessage: 'This flag could not be dismissed. Please try again.',
  })

export const isTimeFlagOpen = ({ status }: TimeFlag) => status === 'open'

interface Badge {
  label: string
  tone: Tone
}

const SOURCE_BADGES: Record<string, Badge> = {
  upwork: { label: 'Upwork', tone: 'success' },
  harvest: { label: 'Harvest', tone: 'high' },
  paymo: { label: 'Paymo', tone: 'neutral' },
  timer: { label: 'Timer', tone: 'info' },
  staff: { label: 'Staff', tone: 'low' },
}

export const getTimeEntrySourceBadge = (source: string): Badge =>
  SOURCE_BADGES[source] ?? { label: 'Manual', tone: 'accent' }

const FLAG_BADGES: Record<string, Badge> = {
  outlier_high: { label: 'Over baseline', tone: 'error' },
  stale_task: { label: 'No activity 48h+', tone: 'warning' },
  rabbit_hole: { label: 'Rabbit hole', tone: 'high' },
}

export const getTimeFlagBadge = (flagType: string): Badge =>
  FLAG_BADGES[flagType] ?? { label: 'Flagged', tone: 'high' }

export function getVarianceBadge(variancePercent: number): Badge {
  if (variancePercent <= -10) return { label: `▼ ${-variancePercent}% faster`, tone: 'success' }
  if (variancePercent < 10) return { label: '≈ on track', tone: 'accent' }
  return { label: `▲ +${variancePercent}% slower`, tone: variancePercent >= 20 ? 'error' : 'high' }
}

/** Returns the width and the tone of a budget's progress bar. The width is at most 100 %. */
export function getBudgetPercentAndTone({ percent_used }: Pick<HourBudget, 'percent_used'>) {
  const percent = Math.min(percent_used, 100)
  const tone: Tone = percent >= 90 ? 'error' : percent >= 75 ? 'warning' : 'accent'
  return { percent, tone }
}

/**
 * Formats the date of a time entry, for example as "Mar 5, 2025". Ignores the time of day, so that
 * every time zone shows the same date.
 */
export const formatWorkDate = (day: string): string => formatDate(day.slice(0, 10)) || '—'

/** Summarizes time entries, for example as "3 hours across 2 workers · 5 entries". */
export function formatTimeEntryTotals(entries: readonly TimeEntry[]): string {
  const hours = entries.reduce((sum, entry) => sum + entry.hours, 0)
  const workers = new Set(entries.map(({ worker_name }) => worker_name)).size
  return `${hours.toFixed(1)} hours across ${formatCountWithNoun(workers, 'worker')} · ${formatCountWithNoun(entries.length, 'entry', 'entries')}`
}

/**
 * Formats the time since a timer was started, for example as "01:05:09". Returns "00:00:00" if the
 * device's clock is behind.
 */
export function formatElapsedTime(started: string, now: number): string {
  const startMs = parseTimeFromService(started)?.getTime() ?? now
  const seconds = Math.max(0, Math.trunc((now - startMs) / 1000))
  return [seconds / 3600, (seconds % 3600) / 60, seconds % 60]
    .map((part) => String(Math.trunc(part)).padStart(2, '0'))
    .join(':')
}

/** Returns the names sorted, without duplicates and empty ones. */
export const sortUniqueNames = (names: readonly (string | null | undefined)[]): string[] =>
  [...new Set(names.filter((name) => typeof name === 'string' && name !== ''))]
    .map(String)
    .toSorted((a, b) => a.localeCompare(b))
