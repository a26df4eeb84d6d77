import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { usePanelAdapter, useViewNavigation } from '../../kit/context/index.ts'
import {
  useActionRunner,
  useSelectedPeriod,
  useLoad,
  useProjects,
  useProviderSignIn,
} from '../../kit/data/index.ts'
import { alertAfterTyping, useToast } from '../../kit/ui/index.ts'
import { isDayInPeriod, getWeekOrMonthPeriod, getWeekOrMonthOfDay } from '../../lib/period.ts'
import { formatCountWithNoun } from '../../lib/text.ts'
import {
  sortUniqueNames,
  loadBudgets,
  loadEntries,
  loadAliases,
  loadTimeSourceStatus,
  loadRunningTimer,
  loadWorkers,
  NO_FILTERS,
  getEntryDateRange,
  importHoursFromConnectedApps,
  TIME_SOURCES,
  type Id,
  type TimeEntry,
  type TimeSource,
} from './time.ts'

export type TimeTracking = ReturnType<typeof useTimeTracking>
export type TimeView = 'entries' | 'budgets' | 'mappings' | 'performance'

interface TimeTrackingOptions {
  role: string
  singleUser: boolean
}

/** The state that all views of the time tracking panel share. */
export function useTimeTracking({ role, singleUser }: TimeTrackingOptions) {
  const isManager = role === 'admin' || singleUser
  const [view, setView] = useState<TimeView>('entries')
  const [filters, setFilters] = useState(NO_FILTERS)
  const [week, setWeek] = useSelectedPeriod((now) => getWeekOrMonthPeriod('week', now))
  const [showArchived, setShowArchived] = useState(false)
  /**
   * The time entry that is open in the form: null for a new one, undefined if the form is closed.
   */
  const entryNavigation = useViewNavigation<TimeEntry | null | undefined>(undefined)
  const editedEntry = entryNavigation.view
  /** The id of the budget that is being edited, or null. */
  const budgetNavigation = useViewNavigation<Id | null>(null)
  const action = useActionRunner()
  const toast = useToast()

  const query = { ...filters, ...getEntryDateRange(filters, week) }
  const reloadOptions = { reloadOn: ['time_tracking'] } as const
  const entries = useLoad(['time entries', query], (signal) => loadEntries(query, signal), {
    ...reloadOptions,
    keepPreviousData: true,
  })
  const timer = useLoad(['running timer'], loadRunningTimer, reloadOptions)
  const budgets = useLoad(['hour budgets'], loadBudgets, reloadOptions)
  const workers = useLoad(
    ['time workers', showArchived],
    (signal) => loadWorkers(showArchived, signal),
    { ...reloadOptions, keepPreviousData: true },
  )
  const aliases = useLoad(
    ['time names', showArchived],
    (signal) => loadAliases(showArchived, signal),
    {
      ...reloadOptions,
      keepPreviousData: true,
    },
  )
  const projects = useProjects()
  const sources = {
    harvest: useTimeSourceStatus('harvest'),
    upwork: useTimeSourceStatus('upwork'),
    paymo: useTimeSourceStatus('paymo'),
  }
  const reloadTimeSourceStatuses = () =>
    Promise.all(Object.values(sources).map((source) => source.reload()))
  const signIn = useProviderSignIn(reloadTimeSourceStatuses)

  // When the user changes the week or the filters, reload the other data as well, so that it is as
  // current as the entries.
  const viewKey = JSON.stringify([query, showArchived])
  const previousViewKey = useRef(viewKey)
  const reloadOtherData = useEffectEvent(() => {
    for (const load of [timer, budgets, workers, aliases, projects]) void load.reload()
    void reloadTimeSourceStatuses()
  })
  useEffect(() => {
    if (previousViewKey.current === viewKey) return
    previousViewKey.current = viewKey
    reloadOtherData()
  }, [viewKey])

  usePanelAdapter({
    view,
    selected: { entry_id: editedEntry?.id ?? null, budget_id: budgetNavigation.view },
    filters: { ...filters },
    loading: entries.loading,
    dirty: editedEntry !== undefined || budgetNavigation.view !== null || action.busy,
  })

  const loadedEntries = entries.data ?? []
  const activeWorkers = (workers.data ?? []).filter((worker) => !worker.is_archived)
  const workerChoices = sortUniqueNames([
    ...activeWorkers.map(({ display_name }) => display_name),
    ...loadedEntries.map(({ worker_name }) => worker_name),
  ])
  const ownName =
    activeWorkers.find(({ user_id }) => user_id)?.display_name ?? workerChoices[0] ?? ''

  return {
    isManager,
    singleUser,
    view,
    setView,
    filters,
    setFilters,
    week,
    setWeek,
    includesDay: (day: string) => isDayInPeriod({ start: query.from, end: query.to }, day),
    showDay(day: string) {
      setWeek(getWeekOrMonthOfDay('week', day))
      setFilters({ ...filters, from: '', to: '' })
    },
    toast,
    showArchived,
    setShowArchived,
    action,
    entries,
    timer,
    budgets,
    workers,
    aliases,
    sources,
    signIn,
    workerChoices,
    /** Name of the only user. Empty if the account has several. */
    defaultWorker: singleUser ? ownName : '',
    projectChoices: sortUniqueNames([
      ...(projects.data ?? []).map(({ project_name }) => project_name),
      ...loadedEntries.map(({ project_name }) => project_name),
      ...(budgets.data ?? []).map(({ project_name }) => project_name),
      ...(aliases.data?.projects ?? []).map(({ display_project }) => display_project),
    ]),
    hasLoadedProjects: projects.data !== undefined,
    isConnected: Object.values(sources).some(({ data }) => data?.status === 'connected'),

    editedEntry,
    inputTracker: entryNavigation.inputTracker,
    /**
     * Opens the form for a time entry, or for a new one if `entry` is null. Asks about unsaved
     * input if another entry is being edited.
     */
    openForm(entry: TimeEntry | null) {
      if (editedEntry === undefined || editedEntry?.id !== entry?.id) entryNavigation.show(entry)
    },
    /** Closes the form if it shows this entry. */
    closeForm(entry: TimeEntry | null) {
      if (editedEntry?.id === entry?.id) entryNavigation.leave(undefined)
    },
    budgetNavigation,

    sync: () =>
      action.run('sync', async () => {
        let count = 0
        try {
          count = await importHoursFromConnectedApps(
            Object.values(sources).map(({ data }) => data?.last_synced),
          )
        } finally {
          const loads = [entries, budgets, aliases, workers]
          await Promise.all([...loads.map((load) => load.reload()), reloadTimeSourceStatuses()])
        }
        alertAfterTyping(
          `Sync complete. ${formatCountWithNoun(count, 'entry', 'entries')} imported.`,
        )
      }),
  }
}

function useTimeSourceStatus(key: TimeSource['key']) {
  const source = TIME_SOURCES.find((other) => other.key === key)!
  return useLoad(['time source', key], (signal) => loadTimeSourceStatus(source, signal))
}
