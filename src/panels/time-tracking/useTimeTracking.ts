import { useState } from 'react'
import { usePanelAdapter, useViewNavigation } from '../../kit/context/index.ts'
import { useActionRunner, useSelectedPeriod, useProviderSignIn } from '../../kit/data/index.ts'
import { alertAfterTyping, useToast } from '../../kit/ui/index.ts'
import { isDayInPeriod, getWeekOrMonthPeriod, getWeekOrMonthOfDay } from '../../lib/period.ts'
import { formatCountWithNoun } from '../../lib/text.ts'
import { importHoursFromConnectedApps } from './requests.ts'
import { sortUniqueNames, NO_FILTERS, getEntryDateRange, type Id, type TimeEntry } from './time.ts'
import { useTimeData } from './useTimeData.ts'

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
  const entryForm = useEntryFormNavigation()
  /** The id of the budget that is being edited, or null. */
  const budgetNavigation = useViewNavigation<Id | null>(null)
  const action = useActionRunner()
  const toast = useToast()

  const entryFilters = { ...filters, ...getEntryDateRange(filters, week) }
  const data = useTimeData(entryFilters, showArchived)
  const { entries, budgets, workers, aliases, sources, reloadSources } = data
  const signIn = useProviderSignIn(reloadSources)

  usePanelAdapter({
    view,
    selected: { entry_id: entryForm.editedEntry?.id ?? null, budget_id: budgetNavigation.view },
    filters: { ...filters },
    loading: entries.loading,
    dirty: entryForm.isFormOpen || budgetNavigation.view !== null || action.busy,
  })

  async function importHoursAndReload() {
    let count = 0
    try {
      count = await importHoursFromConnectedApps(
        Object.values(sources).map((sourceStatus) => sourceStatus.data?.last_synced),
      )
    } finally {
      const loads = [entries, budgets, aliases, workers]
      await Promise.all([...loads.map((load) => load.reload()), reloadSources()])
    }
    alertAfterTyping(`Sync complete. ${formatCountWithNoun(count, 'entry', 'entries')} imported.`)
  }

  return {
    isManager,
    singleUser,
    action,
    toast,

    view,
    setView,
    filters,
    setFilters,
    week,
    setWeek,
    includesDay: (day: string) =>
      isDayInPeriod({ start: entryFilters.from, end: entryFilters.to }, day),
    showDay(day: string) {
      setWeek(getWeekOrMonthOfDay('week', day))
      setFilters({ ...filters, from: '', to: '' })
    },
    showArchived,
    setShowArchived,

    ...data,
    ...getNameChoices(data, singleUser),

    ...entryForm,
    budgetNavigation,

    isConnected: Object.values(sources).some(
      (sourceStatus) => sourceStatus.data?.status === 'connected',
    ),
    signIn,
    sync: () => action.run('sync', importHoursAndReload),
  }
}

/** Returns the workers and projects that the user can choose for a time entry. */
function getNameChoices(
  { entries, budgets, workers, aliases, projects }: ReturnType<typeof useTimeData>,
  singleUser: boolean,
) {
  const loadedEntries = entries.data ?? []
  const activeWorkers = (workers.data ?? []).filter((worker) => !worker.is_archived)
  const workerChoices = sortUniqueNames([
    ...activeWorkers.map(({ display_name }) => display_name),
    ...loadedEntries.map(({ worker_name }) => worker_name),
  ])
  const projectChoices = sortUniqueNames([
    ...(projects.data ?? []).map(({ project_name }) => project_name),
    ...loadedEntries.map(({ project_name }) => project_name),
    ...(budgets.data ?? []).map(({ project_name }) => project_name),
    ...(aliases.data?.projects ?? []).map(({ display_project }) => display_project),
  ])
  const ownName =
    activeWorkers.find(({ user_id }) => user_id)?.display_name ?? workerChoices[0] ?? ''
  return {
    workerChoices,
    projectChoices,
    /** Name of the only user. Empty if the account has several. */
    defaultWorker: singleUser ? ownName : '',
  }
}

/** Opens and closes the form for time entries. */
function useEntryFormNavigation() {
  /** The entry in the form, "new" if the user is adding one, or null if the form is closed. */
  const navigation = useViewNavigation<TimeEntry | 'new' | null>(null)
  const formEntry = navigation.view
  const editedEntry = formEntry === 'new' ? null : formEntry
  return {
    isFormOpen: formEntry !== null,
    /** The existing entry that is being edited. Null for a new one, and if the form is closed. */
    editedEntry,
    inputTracker: navigation.inputTracker,
    openNewEntryForm() {
      if (formEntry !== 'new') navigation.show('new')
    },
    /** Asks about unsaved input if another entry is being edited. */
    editEntry(entry: TimeEntry) {
      if (editedEntry?.id !== entry.id) navigation.show(entry)
    },
    closeForm: () => navigation.leave(null),
  }
}
