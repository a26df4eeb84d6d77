import type { Tone } from '../../kit/ui/index.ts'
import { createClient } from '../../lib/http.ts'
import type { Period } from '../../lib/period.ts'
import { createOnce } from '../../lib/retryIds.ts'
import { formatDate, localDate, parseServiceTime } from '../../lib/time.ts'
import { path } from '../../lib/urls.ts'
import { listOf } from '../../lib/read.ts'

export type Id = number | string

export interface TimeEntry {
  id: Id
  worker_name: string
  project_name: string
  /** Some come as texts. */
  hours: number | string
  /** The day, maybe with a time of day behind it. */
  work_date: string
  description: string | null
  source: string
}

export interface RunningTimer {
  project_name: string
  started_at: string
}

export interface TimeWorker {
  id: Id
  display_name: string
  user_id?: Id | null
  is_archived: boolean
}

/** A name under which somebody's hours arrive, and the one that they count under. */
export interface WorkerMap {
  id: Id
  external_name: string
  display_name: string
  source: string
  is_archived: boolean
}

export interface ProjectMap {
  id: Id
  external_project: string
  display_project: string
  source: string
}

export interface HourBudget {
  id: Id
  project_name: string
  budget_hours: number
  hours_used: number
  percent_used: number
  period?: BudgetPeriod | null
}

export type BudgetPeriod = 'all_time' | 'weekly' | 'monthly'

export const BUDGET_PERIODS: { value: BudgetPeriod; label: string }[] = [
  { value: 'all_time', label: 'All Time' },
  { value: 'weekly', label: 'Weekly' },
  { value: 'monthly', label: 'Monthly' },
]

export interface SourceStatus {
  status: string
  last_synced: string | null
  oauth_configured: boolean
}

export interface WorkerScore {
  worker_name: string
  variance_pct?: number | string | null
  total_hours: number | string
  total_entries: number
  avg_hours_per_entry: number | string
  team_avg_hours_per_entry: number | string
  rabbit_hole_count?: number | string | null
}

export interface TimeFlag {
  id: Id
  flag_type: string
  worker_name: string
  project_name?: string | null
  work_date: string
  status: string
  flag_reason: string
  baseline_min?: number | null
  baseline_max?: number | null
  baseline_source?: string
}

export interface EntryFilters {
  worker: string
  project: string
  source: string
  from: string
  to: string
}

export const NO_FILTERS: EntryFilters = { worker: '', project: '', source: '', from: '', to: '' }

export const isFiltered = (filters: EntryFilters) => Object.values(filters).some(Boolean)

/** A day that is chosen holds over the shown week's, each for itself. */
export const rangeOf = ({ from, to }: EntryFilters, week: Period) => ({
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

export const newEntry = (worker = ''): EntryDraft => ({
  worker,
  project: '',
  hours: null,
  date: localDate(new Date()),
  description: '',
})

export const draftOf = (entry: TimeEntry): EntryDraft => ({
  worker: entry.worker_name,
  project: entry.project_name,
  hours: readNumber(entry.hours),
  date: entry.work_date.slice(0, 10),
  description: entry.description ?? '',
})

const request = createClient({
  base: '/api/time-entries',
  xhr: true,
  errors: ['error'],
  fallback: (status) => `HTTP ${status}`,
})
const elsewhere = createClient({
  xhr: true,
  errors: ['error'],
  fallback: (status) => `HTTP ${status}`,
})

const once = createOnce(request)

export async function loadEntries(
  { worker, project, source, from, to }: EntryFilters,
  signal: AbortSignal,
): Promise<TimeEntry[]> {
  const chosen = { worker: worker || null, project: project || null, source: source || null }
  const answer = await request('', { query: { ...chosen, from, to }, signal })
  return listOf(answer['entries'])
}

export function saveEntry(id: Id | null, draft: EntryDraft): Promise<unknown> {
  const json = {
    worker_name: draft.worker.trim(),
    project_name: draft.project.trim(),
    hours: draft.hours,
    entry_date: draft.date,
    description: draft.description.trim() || null,
  }
  return id === null ? once('', { json }) : request(path`/${id}`, { method: 'PATCH', json })
}

export const deleteEntry = (id: Id) => request(path`/${id}`, { method: 'DELETE' })

/** Null while none runs. */
export async function loadTimer(signal: AbortSignal): Promise<{ timer: RunningTimer | null }> {
  const { timer } = await request<{ timer?: RunningTimer | null }>('/timer', { signal })
  return { timer: timer ?? null }
}

export const startTimer = (project: string) =>
  once('/timer/start', { json: { project_name: project.trim() } })

export const stopTimer = () => once('/timer/stop')

const archived = (include: boolean) => ({ include_archived: include ? 1 : 0 })

export const loadWorkers = async (include: boolean, signal: AbortSignal) =>
  listOf<TimeWorker>((await request('/workers', { query: archived(include), signal }))['workers'])

export async function loadMaps(include: boolean, signal: AbortSignal) {
  const [workers, projects] = await Promise.all([
    request('/worker-maps', { query: archived(include), signal }),
    request('/project-maps', { signal }),
  ])
  return {
    workers: listOf<WorkerMap>(workers['maps']),
    projects: listOf<ProjectMap>(projects['maps']),
  }
}

export const loadSuggestions = async (name: string, signal: AbortSignal) =>
  listOf<Pick<TimeWorker, 'id' | 'display_name'>>(
    (await request('/workers/suggest-merge', { query: { name }, signal }))['suggestions'],
  )

export const mergeWorkers = (from_name: string, into_id: Id) =>
  once('/workers/merge', { json: { from_name, into_id } })

export const archiveWorker = (id: Id) => request(path`/workers/${id}/archive`, { method: 'POST' })
export const restoreWorker = (id: Id) => request(path`/workers/${id}/unarchive`, { method: 'POST' })

export const renameWorker = (id: Id, name: string) =>
  request(path`/worker-maps/${id}`, { method: 'PUT', json: { display_name: name } })
export const renameProject = (id: Id, name: string) =>
  request(path`/project-maps/${id}`, { method: 'PUT', json: { display_project: name } })
export const removeWorkerMap = (id: Id) => request(path`/worker-maps/${id}`, { method: 'DELETE' })
export const removeProjectMap = (id: Id) => request(path`/project-maps/${id}`, { method: 'DELETE' })

export const loadBudgets = async (signal: AbortSignal) =>
  listOf<HourBudget>((await request('/budgets', { signal }))['budgets'])

export const addBudget = (project: string, budget_hours: number, period: BudgetPeriod) =>
  once('/budgets', { json: { project_name: project.trim(), budget_hours, period } })
export const changeBudget = (id: Id, budget_hours: number, period: BudgetPeriod) =>
  request(path`/budgets/${id}`, { method: 'PUT', json: { budget_hours, period } })
export const removeBudget = (id: Id) => request(path`/budgets/${id}`, { method: 'DELETE' })

export interface TimeSource {
  key: 'harvest' | 'upwork' | 'paymo'
  name: string
  status: string
  /** Where its own sign-in page is. Without one it takes a key. */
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

export async function loadSource({ status }: TimeSource, signal: AbortSignal) {
  const answer = await elsewhere<Partial<SourceStatus>>(status, { signal })
  return {
    status: answer.status ?? 'disconnected',
    last_synced: answer.last_synced ?? null,
    oauth_configured: Boolean(answer.oauth_configured),
  }
}

const KEY_REFUSED = 'Paymo connection failed — check your API key.'

export async function connectPaymo(key: string): Promise<void> {
  const json = { api_key: key.trim() }
  const { status, message } = await elsewhere('/api/paymo/connect', { method: 'POST', json })
  if (status !== 'connected') throw new Error(typeof message === 'string' ? message : KEY_REFUSED)
}

export const disconnectPaymo = () => elsewhere('/api/paymo/disconnect', { method: 'POST' })

export async function syncSources(): Promise<number> {
  const answer = await once('/sync')
  return Number(answer['entries_synced'] ?? 0)
}

/** The file follows the chosen days alone, whatever week is shown. */
export function exportAddress({ from, to }: EntryFilters): string {
  const chosen = Object.entries({ from, to }).filter(([, day]) => day)
  const query = new URLSearchParams(chosen).toString()
  return `/api/time-entries/export${query && `?${query}`}`
}

export async function loadPerformance(month: string, signal: AbortSignal) {
  const [performance, flagged] = await Promise.all([
    request('/performance', { query: { month }, signal }),
    request('/flags', { signal }),
  ])
  return {
    scores: listOf<WorkerScore>(performance['scores']),
    flags: listOf<TimeFlag>(flagged['flags']),
  }
}

export const dismissFlag = (id: Id) =>
  request(path`/flags/${id}/dismiss`, {
    method: 'POST',
    fallback: 'This flag could not be dismissed. Please try again.',
  })

export const isOpenFlag = ({ status }: TimeFlag) => status === 'open'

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

export const sourceBadge = (source: string): Badge =>
  SOURCE_BADGES[source] ?? { label: 'Manual', tone: 'accent' }

const FLAG_BADGES: Record<string, Badge> = {
  outlier_high: { label: 'Over baseline', tone: 'error' },
  stale_task: { label: 'No activity 48h+', tone: 'warning' },
  rabbit_hole: { label: 'Rabbit hole', tone: 'high' },
}

export const flagBadge = (type: string): Badge =>
  FLAG_BADGES[type] ?? { label: 'Flagged', tone: 'high' }

export function varianceBadge(variance: WorkerScore['variance_pct']): Badge {
  const value = readNumber(variance)
  if (value <= -10) return { label: `▼ ${-value}% faster`, tone: 'success' }
  if (value < 10) return { label: '≈ on track', tone: 'accent' }
  return { label: `▲ +${value}% slower`, tone: value >= 20 ? 'error' : 'high' }
}

/** How full a budget is, for its bar: never more than full. */
export function budgetFill({ percent_used }: Pick<HourBudget, 'percent_used'>) {
  const percent = Math.min(readNumber(percent_used), 100)
  const tone: Tone = percent >= 90 ? 'error' : percent >= 75 ? 'warning' : 'accent'
  return { percent, tone }
}

/** "Mar 5, 2025"; a day stays that day wherever it is read. */
export function workDate(text: string | null | undefined): string {
  const date = parseServiceTime(text?.slice(0, 10))
  return date ? formatDate(date, { month: 'short', day: 'numeric', year: 'numeric' }) : '—'
}

/** "3 hours across 2 workers · 5 entries" */
export function sumUp(entries: readonly TimeEntry[]): string {
  const hours = entries.reduce((sum, entry) => sum + readNumber(entry.hours), 0)
  const workers = new Set(entries.map(({ worker_name }) => worker_name)).size
  return `${hours.toFixed(1)} hours across ${workers} worker${workers === 1 ? '' : 's'} · ${entries.length} entries`
}

/** "01:05:09". A device whose clock is behind begins at zero. */
export function elapsed(started: string, now: number): string {
  const began = parseServiceTime(started)?.getTime() ?? now
  const seconds = Math.max(0, Math.trunc((now - began) / 1000))
  return [seconds / 3600, (seconds % 3600) / 60, seconds % 60]
    .map((part) => String(Math.trunc(part)).padStart(2, '0'))
    .join(':')
}

/** Names to choose from, each once. */
export const choicesOf = (names: readonly (string | null | undefined)[]): string[] =>
  [...new Set(names.filter((name) => typeof name === 'string' && name !== ''))]
    .map(String)
    .toSorted((a, b) => a.localeCompare(b))

export function readNumber(value: number | string | null | undefined): number {
  const number = Number.parseFloat(String(value ?? 0))
  return Number.isFinite(number) ? number : 0
}
