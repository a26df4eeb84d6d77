import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { usePanelAdapter, useView } from '../../kit/context/index.ts'
import {
  useAction,
  useSelectedPeriod,
  useLoad,
  useProjects,
  useProviderSignIn,
} from '../../kit/data/index.ts'
import { alertAfterTyping, useToast } from '../../kit/ui/index.ts'
import { isWithin, periodOf, periodOfDay } from '../../lib/period.ts'
import { plural } from '../../lib/text.ts'
import {
  choicesOf,
  loadBudgets,
  loadEntries,
  loadMaps,
  loadSource,
  loadTimer,
  loadWorkers,
  NO_FILTERS,
  rangeOf,
  syncSources,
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

/** The state that all views of the panel share. */
export function useTimeTracking({ role, singleUser }: TimeTrackingOptions) {
  const isManager = role === 'admin' || singleUser
  const [view, setView] = useState<TimeView>('entries')
  const [filters, setFilters] = useState(NO_FILTERS)
  const [week, setWeek] = useSelectedPeriod((now) => periodOf('week', now))
  const [showArchived, setShowArchived] = useState(false)
  /** The entry in the form: null for a new one, undefined if the form is closed. */
  const form = useView<TimeEntry | null | undefined>(undefined)
  const edited = form.view
  const budget = useView<Id | null>(null)
  const action = useAction()
  const toast = useToast()

  const asked = { ...filters, ...rangeOf(filters, week) }
  const follow = { reloadOn: ['time_tracking'] } as const
  const entries = useLoad(['time entries', asked], (signal) => loadEntries(asked, signal), {
    ...follow,
    keepOld: true,
  })
  const timer = useLoad(['running timer'], loadTimer, follow)
  const budgets = useLoad(['hour budgets'], loadBudgets, follow)
  const workers = useLoad(
    ['time workers', showArchived],
    (signal) => loadWorkers(showArchived, signal),
    { ...follow, keepOld: true },
  )
  const maps = useLoad(['time names', showArchived], (signal) => loadMaps(showArchived, signal), {
    ...follow,
    keepOld: true,
  })
  const projects = useProjects()
  const sources = {
    harvest: useSource(TIME_SOURCES[0]),
    upwork: useSource(TIME_SOURCES[1]),
    paymo: useSource(TIME_SOURCES[2]),
  }
  const reloadSources = () => Promise.all(Object.values(sources).map((source) => source.reload()))
  const signIn = useProviderSignIn(reloadSources)

  // When the user changes the week or the filters, reload the other data as well, so that it is as
  // current as the entries.
  const looksAt = JSON.stringify([asked, showArchived])
  const before = useRef(looksAt)
  const reloadRest = useEffectEvent(() => {
    for (const load of [timer, budgets, workers, maps, projects]) void load.reload()
    void reloadSources()
  })
  useEffect(() => {
    if (before.current === looksAt) return
    before.current = looksAt
    reloadRest()
  }, [looksAt])

  usePanelAdapter({
    view,
    selected: { entry_id: edited?.id ?? null, budget_id: budget.view },
    filters: { ...filters },
    loading: entries.loading,
    dirty: edited !== undefined || budget.view !== null || action.busy,
  })

  const known = entries.data ?? []
  const active = (workers.data ?? []).filter((worker) => !worker.is_archived)
  const workerChoices = choicesOf([
    ...active.map(({ display_name }) => display_name),
    ...known.map(({ worker_name }) => worker_name),
  ])
  const own = active.find(({ user_id }) => user_id)?.display_name ?? workerChoices[0] ?? ''

  return {
    isManager,
    singleUser,
    view,
    setView,
    filters,
    setFilters,
    week,
    setWeek,
    shows: (day: string) => isWithin({ start: asked.from, end: asked.to }, day),
    showDay(day: string) {
      setWeek(periodOfDay('week', day))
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
    maps,
    sources,
    signIn,
    workerChoices,
    /** Name of the only user. Empty if the account has several. */
    defaultWorker: singleUser ? own : '',
    projectChoices: choicesOf([
      ...(projects.data ?? []).map(({ project_name }) => project_name),
      ...known.map(({ project_name }) => project_name),
      ...(budgets.data ?? []).map(({ project_name }) => project_name),
      ...(maps.data?.projects ?? []).map(({ display_project }) => display_project),
    ]),
    areProjectsKnown: projects.data !== undefined,
    connected: Object.values(sources).some(({ data }) => data?.status === 'connected'),

    edited,
    typed: form.typed,
    /** Opens the form. Asks about unsaved input if another entry is being edited. */
    edit(entry: TimeEntry | null) {
      if (edited === undefined || edited?.id !== entry?.id) form.show(entry)
    },
    /** Closes the form if it shows this entry. */
    closeForm(entry: TimeEntry | null) {
      if (edited?.id === entry?.id) form.leave(undefined)
    },
    budget,

    sync: () =>
      action.run('sync', async () => {
        let count = 0
        try {
          count = await syncSources(Object.values(sources).map(({ data }) => data?.last_synced))
        } finally {
          const loads = [entries, budgets, maps, workers]
          await Promise.all([...loads.map((load) => load.reload()), reloadSources()])
        }
        alertAfterTyping(`Sync complete. ${plural(count, 'entry', 'entries')} imported.`)
      }),
  }
}

const useSource = (source: TimeSource | undefined) =>
  useLoad(['time source', source?.key], (signal) => loadSource(source!, signal))
