/*
 * Keeps the team's logged hours together with the workers, project aliases, budgets, flags and
 * running timers that belong to them, and registers the endpoints for them. Entries point to
 * workers and projects by name rather than by id, so each rename has to be carried through the
 * tables that hold the name. Hours enter by hand, from a stopped timer or through a sync with a
 * connected service, and all of them pass through the same `entries` table. The function returns
 * that table, extended with the timer functions, the flags and a project rename for other
 * features.
 */
import { getWeekOrMonthPeriod } from '../../../src/lib/period.ts'
import { formatLocalIsoDate } from '../../../src/lib/time.ts'
import { buildCsvText } from '../../world/csv.ts'
import { createDownloadResponse } from '../../world/download.ts'
import { refuse, type World } from '../../world/world.ts'
import session, { isAdmin } from '../app/session.ts'
import integrations from '../integrations/integrations.ts'
import { BUDGETS, ENTRIES, FLAGS, IMPORTED, PROJECT_ALIASES, WORKERS } from './sample.ts'

export interface TimeEntry {
  id: number
  worker_name: string
  project_name: string
  hours: number
  /**
   * Starts with year, month and day in ISO order, so plain string comparison puts the days in
   * order.
   */
  work_date: string
  description: string | null
  /**
   * "manual" marks entries that can be edited through the API. Others come from a timer or an
   * external service.
   */
  source: string
}

/** A worker's name in imported hours, and the name under which these hours are displayed. */
export interface KnownWorker {
  id: number
  external_name: string
  /**
   * Several rows can share a display name after a merge. It equals `external_name` for a worker
   * who hasn't been merged or renamed.
   */
  display_name: string
  source: string
  user_id: number | null
  is_archived: boolean
}

export interface ProjectAlias {
  id: number
  external_project: string
  display_project: string
  source: string
}

export interface HourBudget {
  id: number
  project_name: string
  budget_hours: number
  /**
   * "all_time" has no entry in `PERIODS`, which makes the budget count all hours.
   */
  period: 'all_time' | 'weekly' | 'monthly'
}

export interface TimeFlag {
  id: number
  flag_type: string
  worker_name: string
  project_name: string
  work_date: string
  status: 'open' | 'dismissed'
  flag_reason: string
  baseline_min: number | null
  baseline_max: number | null
  baseline_source: string
}

interface RunningTimer {
  project_name: string
  /**
   * An ISO timestamp. The hours are calculated from it only when the timer stops.
   */
  started_at: string
}

/** External services that hours can be imported from. */
export const TIME_SOURCES = ['harvest', 'upwork', 'paymo']

/** Endpoints for the logged hours of the whole team. */
export default function time(world: World) {
  // Handlers read `user` from this object when they run, so that they act for the current user.
  const currentSession = world.use(session)
  const { isConnected, changeService } = world.use(integrations)
  const workers = world.table<KnownWorker>({
    item: 'worker',
    blank: { source: 'manual', user_id: null, is_archived: false },
    check: { display_name: (name) => !name?.trim() && 'Give the worker a name.' },
    sample: WORKERS,
  })
  const entries = world.table<TimeEntry>({
    item: 'time entry',
    blank: { source: 'manual', description: null },
    check: {
      worker_name: (name) => !name?.trim() && 'Choose who did the work.',
      project_name: (name) => !name?.trim() && 'Enter what it was for.',
      // Written as a negated range so that text that isn't a number fails too: NaN makes both
      // comparisons false. 0 is refused and 24 is accepted.
      hours: (hours) =>
        !(Number(hours) > 0 && Number(hours) <= 24) && 'Enter between 0 and 24 hours.',
      work_date: (date) => !/^\d{4}-\d{2}-\d{2}/.test(date ?? '') && 'Choose the day.',
    },
    // If hours are logged for a new worker, add this worker to the list of known ones.
    save(entry) {
      const name = entry.worker_name.trim()
      // Compares display names, so hours under a merged worker's common name don't create another
      // row.
      if (!workers.all().some(({ display_name }) => display_name === name))
        workers.add({ external_name: name, display_name: name, source: entry.source })
      return entry
    },
    // The latest day comes first. Within a day, the entry with the higher id does.
    sort: (a, b) => b.work_date.localeCompare(a.work_date) || b.id - a.id,
    sample: ENTRIES,
  })
  const aliases = world.table<ProjectAlias>({ item: 'project mapping', sample: PROJECT_ALIASES })
  const flags = world.table<TimeFlag>({
    item: 'flag',
    blank: { status: 'open', baseline_min: null, baseline_max: null, baseline_source: 'built_in' },
    sample: FLAGS,
  })
  const canManageTimeEntries = () => isAdmin(currentSession)

  const findTimeEntries = (query: URLSearchParams) => {
    // A missing or blank parameter becomes an empty string, which every text includes, so it
    // filters nothing.
    const matchesQueryParameter = (parameterName: string, text: string) =>
      text.toLowerCase().includes((query.get(parameterName) ?? '').trim().toLowerCase())
    const [from, to, source] = ['from', 'to', 'source'].map((name) => query.get(name))
    return entries.all().filter((entry) => {
      // Cuts off a time of day. Otherwise such an entry would compare as later than the bare day
      // in `to`, and the last day of the range would lose it.
      const day = entry.work_date.slice(0, 10)
      return (
        matchesQueryParameter('worker', entry.worker_name) &&
        matchesQueryParameter('project', entry.project_name) &&
        (!source || entry.source === source) &&
        (!from || day >= from) &&
        (!to || day <= to)
      )
    })
  }
  // Copies only the fields that clients may set, so a request can't choose an entry's `source`.
  // The client's `entry_date` becomes `work_date`. Missing fields are left out rather than set to
  // undefined, so that a PATCH touches only what was sent.
  const toTimeEntryFields = (
    input: Partial<TimeEntry & { entry_date: string }>,
  ): Partial<TimeEntry> => ({
    ...(input.worker_name !== undefined && { worker_name: input.worker_name }),
    ...(input.project_name !== undefined && { project_name: input.project_name }),
    ...(input.hours !== undefined && { hours: input.hours }),
    ...(input.entry_date !== undefined && { work_date: input.entry_date }),
    ...(input.description !== undefined && { description: input.description }),
  })

  world.on('GET /api/time-entries', ({ query }) => ({ entries: findTimeEntries(query) }))
  world.on('POST /api/time-entries', ({ json }) => void entries.add(toTimeEntryFields(json())))
  world.on('PATCH /api/time-entries/:id', ({ params, json }) => {
    const { id, source } = entries.get(params.id)
    // Hours from timers and imports keep what was recorded.
    if (source !== 'manual') throw refuse(422, 'You can only change entries that were added here.')
    entries.change(id, toTimeEntryFields(json()))
  })
  world.on('DELETE /api/time-entries/:id', ({ params }) => {
    if (!canManageTimeEntries()) throw refuse(403, 'Only administrators can delete hours.')
    entries.remove(params.id)
  })
  world.on('GET /api/time-entries/export', ({ query }) => {
    // The export follows only the date range. Other filters in the query, such as the worker, are
    // dropped.
    const rows = findTimeEntries(
      new URLSearchParams([...query].filter(([name]) => /^(from|to)$/.test(name))),
    )
    // The order of these values must match the header row below.
    const lines = rows.map((it) => [
      it.work_date,
      it.worker_name,
      it.project_name,
      String(it.hours),
      it.source,
      it.description ?? '',
    ])
    const text = buildCsvText([
      ['Date', 'Worker', 'Project', 'Hours', 'Source', 'Description'],
      ...lines,
    ])
    return createDownloadResponse(new File([text], 'hours.csv', { type: 'text/csv' }))
  })

  /** The running timers with which users measure their working hours, by user id. */
  const timers = world.map<number, RunningTimer>()
  // Timers are stored by user id, so each user has at most one.
  const getRunningTimer = () => timers.get(currentSession.user.id) ?? null
  world.on('GET /api/time-entries/timer', () => ({ timer: getRunningTimer() }))
  function startTimer(projectName: string | undefined): RunningTimer {
    const project_name = projectName?.trim()
    if (!project_name) throw refuse(422, 'Enter what you’re working on.')
    const runningTimer = getRunningTimer()
    if (runningTimer)
      throw refuse(409, `A timer is already running for ${runningTimer.project_name}.`)
    const timer = { project_name, started_at: new Date().toISOString() }
    timers.set(currentSession.user.id, timer)
    return timer
  }
  function stopTimerAndLogHours(): TimeEntry {
    const timer = getRunningTimer()
    if (!timer) throw refuse(409, 'No timer is running.')
    const elapsedHours = (Date.now() - Date.parse(timer.started_at)) / 3_600_000
    // Rounds to hundredths of an hour: 90 minutes give 1.5. Ten seconds would round to 0, which
    // the check on `hours` refuses, so at least 0.01 is logged. A timer left on for 30 hours is
    // logged as 24 for the same reason.
    const entry = entries.add({
      worker_name: currentSession.user.name,
      project_name: timer.project_name,
      hours: Math.min(24, Math.max(0.01, Math.round(elapsedHours * 100) / 100)),
      work_date: formatLocalIsoDate(new Date()),
      source: 'timer',
    })
    // Removed only after the entry is added, so that a refused entry doesn't lose the running
    // timer.
    timers.delete(currentSession.user.id)
    return entry
  }
  world.on(
    'POST /api/time-entries/timer/start',
    ({ json }) => void startTimer(json<RunningTimer>().project_name),
  )
  world.on('POST /api/time-entries/timer/stop', () => void stopTimerAndLogHours())

  const getWorkersForQuery = (query: URLSearchParams) =>
    workers.all().filter((it) => !it.is_archived || query.get('include_archived') === '1')
  world.on('GET /api/time-entries/workers', ({ query }) => {
    // Shows merged workers once. If rows share a display name, the last one is returned.
    const workersByName = new Map(getWorkersForQuery(query).map((it) => [it.display_name, it]))
    return { workers: [...workersByName.values()] }
  })
  world.on('GET /api/time-entries/worker-maps', ({ query }) => ({
    maps: getWorkersForQuery(query),
  }))
  world.on('GET /api/time-entries/workers/suggest-merge', ({ query }) => {
    const searchedName = (query.get('name') ?? '').trim().toLowerCase()
    // Compares the first three letters with the start of each part of a name: "Jonny" is cut to
    // "jon" and finds "Jonathan Reed". An empty name matches everyone.
    const begin = searchedName.slice(0, 3)
    const suggestions = getWorkersForQuery(new URLSearchParams())
      .filter(({ external_name, display_name }) => external_name === display_name)
      .filter(({ display_name }) =>
        display_name
          .toLowerCase()
          .split(' ')
          .some((part) => part.startsWith(begin)),
      )
      .map(({ id, display_name }) => ({ id, display_name }))
    return { suggestions }
  })
  // Entries hold a copy of the name, so they don't follow a change in the workers table by
  // themselves.
  const renameWorker = (oldName: string, newName: string) => {
    for (const { id, worker_name } of entries.all())
      if (worker_name === oldName) entries.change(id, { worker_name: newName })
  }
  world.on('POST /api/time-entries/workers/merge', ({ json }) => {
    const { from_name = '', into_id } = json<{ from_name: string; into_id: number }>()
    const { display_name } = workers.get(into_id)
    renameWorker(from_name, display_name)
    // Besides renaming past entries, the merge keeps the old name as a row that points to the
    // common display name. An existing row is changed, so the name isn't listed twice.
    const existing = workers.all().find(({ external_name }) => external_name === from_name)
    if (existing) workers.change(existing.id, { display_name })
    else workers.add({ external_name: from_name, display_name })
  })
  for (const [action, is_archived] of [
    ['archive', true],
    ['unarchive', false],
  ] as const)
    world.on(`POST /api/time-entries/workers/:id/${action}`, ({ params }) => {
      workers.change(params.id, { is_archived })
    })
  world.on('PUT /api/time-entries/worker-maps/:id', ({ params, json }) => {
    // The old name has to be read before the change, because it is needed to find the entries to
    // rename.
    const { id, display_name: before } = workers.get(params.id)
    const { display_name } = workers.change(id, {
      display_name: json<KnownWorker>().display_name ?? '',
    })
    renameWorker(before, display_name)
  })
  world.on('DELETE /api/time-entries/worker-maps/:id', ({ params }) => {
    // Removes only the mapping. Logged hours keep the worker's name.
    workers.remove(params.id)
  })

  world.on('GET /api/time-entries/project-maps', () => ({ maps: aliases.all() }))
  world.on('PUT /api/time-entries/project-maps/:id', ({ params, json }) => {
    const display_project = json<ProjectAlias>().display_project?.trim()
    if (!display_project) throw refuse(422, 'Give the project a name.')
    aliases.change(params.id, { display_project })
  })
  world.on('DELETE /api/time-entries/project-maps/:id', ({ params }) => {
    aliases.remove(params.id)
  })

  const getHourBudgetUsage = ({ project_name, budget_hours, period }: HourBudget) => {
    // Without a start date this is an empty string, which sorts before any date, so all entries
    // count.
    const since = PERIODS[period]?.() ?? ''
    const hours_used = getTotalHours(
      entries.all().filter((it) => it.project_name === project_name && it.work_date >= since),
    )
    // Gives a percentage with one decimal: 79.5 of 75 hours become 1060 / 10 = 106.
    return { hours_used, percent_used: Math.round((hours_used / budget_hours) * 1000) / 10 }
  }
  const budgets = world.table<HourBudget>({
    item: 'budget',
    blank: { period: 'all_time' },
    check: {
      project_name: (name) => !name?.trim() && 'Choose a project.',
      // Zero must be refused, because the usage is divided by this number.
      budget_hours: (hours) => !(Number(hours) > 0) && 'Give the budget at least one hour.',
    },
    sample: BUDGETS,
  })
  // Usage is worked out on each request, so it follows changed entries without being stored.
  world.on('GET /api/time-entries/budgets', () => ({
    budgets: budgets.all().map((budget) => ({ ...budget, ...getHourBudgetUsage(budget) })),
  }))
  world.on('POST /api/time-entries/budgets', ({ json }) => void budgets.add(json()))
  world.on(
    'PUT /api/time-entries/budgets/:id',
    ({ params, json }) => void budgets.change(params.id, json()),
  )
  world.on('DELETE /api/time-entries/budgets/:id', ({ params }) => budgets.remove(params.id))

  // Services whose hours have been imported. Without this set, each sync would add the same hours
  // again.
  const imported = new Set<string>()
  world.on('POST /api/time-entries/sync', () => {
    const connectedSources = TIME_SOURCES.filter(isConnected)
    const newSources = connectedSources.filter((source) => !imported.has(source))
    for (const source of newSources) {
      imported.add(source)
      for (const entry of IMPORTED[source] ?? [])
        entries.add({ ...entry, source, work_date: formatLocalIsoDate(new Date()) })
    }
    // Updates the time for all connected services, even those that had nothing new to import.
    for (const source of connectedSources)
      changeService(source, { last_synced: new Date().toISOString() })
    return {
      success: true,
      entries_synced: newSources.reduce((sum, source) => sum + (IMPORTED[source]?.length ?? 0), 0),
    }
  })

  world.on('GET /api/time-entries/performance', ({ query }) => {
    const month = query.get('month') ?? ''
    // Without a month, the prefix is empty and all entries count.
    const worked = entries.all().filter(({ work_date }) => work_date.startsWith(month))
    const average = getAverageHoursPerEntry(worked)
    // Names come from the selected entries, so a month without any gives an empty list, and
    // nothing is divided by its average of 0.
    const names = [...new Set(worked.map(({ worker_name }) => worker_name))]
    return {
      scores: names.map((worker_name) => {
        const workerEntries = worked.filter((entry) => entry.worker_name === worker_name)
        return {
          worker_name,
          variance_pct: Math.round((getAverageHoursPerEntry(workerEntries) / average - 1) * 40),
          total_hours: getTotalHours(workerEntries),
          total_entries: workerEntries.length,
          avg_hours_per_entry: getAverageHoursPerEntry(workerEntries),
          team_avg_hours_per_entry: average,
          rabbit_hole_count: flags
            .all()
            .filter((flag) => flag.worker_name === worker_name && flag.flag_type === 'stale_task')
            .length,
        }
      }),
    }
  })
  world.on('GET /api/time-entries/flags', () => ({ flags: flags.all() }))
  world.on('POST /api/time-entries/flags/:id/dismiss', ({ params }) => {
    flags.change(params.id, { status: 'dismissed' })
  })
  /**
   * Renames a project in logged hours, budgets, flags and timers, because they refer to the project
   * by name.
   */
  function renameProject(oldName: string, newName: string) {
    for (const table of [entries, budgets, flags])
      for (const { id, project_name } of table.all())
        if (project_name === oldName) table.change(id, { project_name: newName })
    // Only the displayed name changes. The external name must stay, because it is what the service
    // calls the project.
    for (const { id, display_project } of aliases.all())
      if (display_project === oldName) aliases.change(id, { display_project: newName })
    for (const [user, timer] of timers)
      if (timer.project_name === oldName) timers.set(user, { ...timer, project_name: newName })
  }
  // Adds the functions to the table itself, so callers can use `all` and `add` next to
  // `startTimer` on the same object.
  return Object.assign(entries, {
    getRunningTimer,
    startTimer,
    stopTimer: stopTimerAndLogHours,
    flags,
    renameProject,
  })
}

/**
 * Functions rather than values, so that the start of the week or month is current at each request.
 */
const PERIODS: Record<string, () => string> = {
  weekly: () => getWeekOrMonthPeriod('week').start,
  monthly: () => getWeekOrMonthPeriod('month').start,
}

/** Returns the total of the logged hours, rounded to two decimals. */
const getTotalHours = (entries: TimeEntry[]) =>
  Math.round(entries.reduce((sum, { hours }) => sum + Number(hours), 0) * 100) / 100

/**
 * Dividing by at least 1 makes the average of an empty list 0 instead of NaN.
 */
const getAverageHoursPerEntry = (entries: TimeEntry[]) =>
  getTotalHours(entries) / Math.max(1, entries.length)
