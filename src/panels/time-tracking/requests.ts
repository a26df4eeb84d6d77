import { createHttpClient } from '../../lib/http.ts'
import { anyId, list, number, object, optional, text } from '../../lib/read.ts'
import { createIdempotentClient } from '../../lib/retryIds.ts'
import { path } from '../../lib/urls.ts'
import { addDaysToIsoDate, isIsoDate } from '../../lib/timeZones.ts'
import {
  NO_FILTERS,
  readEntry,
  readTimer,
  readWorker,
  readWorkerMap,
  readProjectMap,
  readBudget,
  readSource,
  readScore,
  readTimeFlag,
  toTimeEntryDraft,
  type Id,
  type TimeEntry,
  type RunningTimer,
  type BudgetPeriod,
  type TimeSource,
  type EntryFilters,
  type EntryDraft,
} from './time.ts'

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
interface SavedEntry {
  id: Id
  draft: EntryDraft
}

/**
 * Loads the latest version of a time entry, even if it isn't in the displayed week. If it isn't
 * found, returns the given version. If the entry was deleted, saving it will report that.
 */
export async function loadLatestTimeEntryDraft({ id, draft }: SavedEntry): Promise<EntryDraft> {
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
 * request. `formId` identifies the form.
 */
export const startTimer = (projectName: string, formId: number) => {
  const json = { project_name: projectName }
  return idempotentRequest.update('/timer/start', {
    changedItem: 'timer',
    json,
    identity: [json, formId],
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

// The service accepts the ID of an alias as the ID of its worker.
export const archiveWorkerOfAlias = (id: Id) =>
  request(path`/workers/${id}/archive`, { method: 'POST' })
export const restoreWorkerOfAlias = (id: Id) =>
  request(path`/workers/${id}/unarchive`, { method: 'POST' })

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

export const loadTimeSourceStatus = ({ statusUrl }: TimeSource, signal: AbortSignal) =>
  integrationRequest(statusUrl, { signal, read: readSource })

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
    request('/flags', { signal, read: object({ flags: list(readTimeFlag) }) }),
  ])
  return { scores: performance.scores, flags: flagged.flags }
}

export const dismissTimeFlag = (id: Id) =>
  request(path`/flags/${id}/dismiss`, {
    method: 'POST',
    fallbackMessage: 'This flag could not be dismissed. Please try again.',
  })
