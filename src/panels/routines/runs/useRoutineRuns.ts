import { use, useState } from 'react'
import { KeptForBackContext } from '../../../kit/context/index.ts'
import { useLoad, usePoll } from '../../../kit/data/index.ts'
import { DEFAULT_RUNS_QUERY, loadRuns } from './runs.ts'
import { canRunStillChange } from './runState.ts'
import { useLastLoadedHistory } from './useLastLoadedHistory.ts'

/**
 * Loads one page of a routine's runs, and keeps it up to date while any of them can change. `query`
 * contains the filters and the page.
 */
export function useRoutineRuns(routineId: number) {
  const [query, setQuery] = useState(DEFAULT_RUNS_QUERY)
  /**
   * Whether another panel is open on top of this one, such as the editor of this routine. The user
   * can then go back to this panel.
   */
  const isCovered = use(KeptForBackContext)
  const list = useLoad(
    ['routine runs', routineId, query],
    (signal) => loadRuns(routineId, query, signal),
    // The editor can change the routine's name and status, which this panel shows again afterwards.
    // While this panel is in front, its own actions reload the list.
    { keepPreviousData: true, reloadOn: isCovered ? ['routines'] : [] },
  )
  const { runs = [], pagination } = list.data ?? {}
  usePoll(list.reload, { everyMs: 3000, enabled: runs.some(canRunStillChange) })

  // After runs were deleted, there may be fewer pages. React allows setting the state during a
  // render, and then renders again immediately.
  const isPageGone = pagination && !list.isPreviousData && query.page > pagination.last_page
  if (isPageGone) setQuery({ ...query, page: pagination.last_page })

  return {
    query,
    setQuery,
    /** The current page. Its `data` is missing if a search has failed. */
    list,
    lastLoadedHistory: useLastLoadedHistory(routineId, list),
  }
}
