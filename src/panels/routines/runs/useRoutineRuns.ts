import { use, useState } from 'react'
import { KeptForBackContext } from '../../../kit/context/index.ts'
import { useLoad, usePoll, type Loaded } from '../../../kit/data/index.ts'
import { DEFAULT_RUNS_QUERY, loadRuns, type RoutineRunHistory } from './runs.ts'
import { canRunStillChange } from './runState.ts'

/**
 * Loads one page of a routine's runs, and keeps it up to date while any of them can change. `query`
 * contains the filters and the page.
 */
export function useRoutineRuns(routineId: number) {
  const [query, setQuery] = useState(DEFAULT_RUNS_QUERY)
  /** Whether another panel is open on top of this one, such as the editor of this routine. */
  const isBehind = use(KeptForBackContext)
  const list = useLoad(
    ['routine runs', routineId, query],
    (signal) => loadRuns(routineId, query, signal),
    // The editor changes the routine's name and status, which this panel shows again afterwards.
    // While this panel is in front, its actions reload the list, and pending runs are polled.
    { keepOld: true, reloadOn: isBehind ? ['routines'] : [] },
  )
  const { runs = [], pagination } = list.data ?? {}
  usePoll(list.reload, { everyMs: 3000, enabled: runs.some(canRunStillChange) })

  // If deleting runs has removed the current page, go to the last one. React allows setting the state
  // during a render, and then renders again immediately.
  const lastPage = Math.max(1, pagination?.last_page ?? query.page)
  if (!list.outdated && query.page > lastPage) setQuery({ ...query, page: lastPage })

  return {
    query,
    setQuery,
    /** The current page. Its `data` is missing if a search has failed. */
    list,
    lastLoadedHistory: useLastLoadedHistory(routineId, list),
  }
}

/**
 * Returns the last loaded history of the routine. Keeps the routine's name and buttons on screen
 * when a search fails.
 */
function useLastLoadedHistory(
  routineId: number,
  { data: history, outdated }: Loaded<RoutineRunHistory>,
): RoutineRunHistory | undefined {
  const [lastLoaded, setLastLoaded] = useState<{
    routineId: number
    history: RoutineRunHistory
  } | null>(null)
  if (history && !outdated && history !== lastLoaded?.history) setLastLoaded({ routineId, history })
  return lastLoaded?.routineId === routineId ? lastLoaded.history : undefined
}
