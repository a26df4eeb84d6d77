import { use, useState } from 'react'
import { KeptForBackContext, usePanelAdapter } from '../../../kit/context/index.ts'
import { useActionRunner, useLoad, usePoll, type Loaded } from '../../../kit/data/index.ts'
import { alertAfterTyping, confirmAction, useToast } from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { CANCEL_QUESTION, cancelRun } from '../routines.ts'
import {
  DEFAULT_RUNS_QUERY,
  loadRuns,
  requestAnnotatedTarget,
  runAgain,
  toggleFindingArchived,
  toggleRunArchived,
  type RoutineRun,
  type RoutineRunHistory,
  type RunsQuery,
} from './runs.ts'
import { canRunStillChange } from './runState.ts'
import { useOpenedRun } from './useOpenedRun.ts'

/**
 * The run history of a routine, its filters, the opened run, and the actions for single runs. What a
 * run has found is a "finding", which the assistant remembers. Both can be archived, which users
 * know as "Delete" and "Restore".
 */
export function useRoutineRunHistory(routineId: number) {
  const [query, setQuery] = useState(DEFAULT_RUNS_QUERY)
  const action = useActionRunner()
  const announce = useToast('screen-reader')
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
  const lastHistory = useLastLoadedHistory(routineId, list)
  const { openedRun, lastOpenedId, openRun, closeRun, closeRunIfOpen } = useOpenedRun(runs)
  // If deleting runs has removed the current page, go to the last one. React allows setting the state
  // during a render, and then renders again immediately.
  const lastPage = Math.max(1, pagination?.last_page ?? query.page)
  if (!list.outdated && query.page > lastPage) setQuery({ ...query, page: lastPage })

  usePoll(list.reload, { everyMs: 3000, enabled: runs.some(canRunStillChange) })
  usePanelAdapter({
    view: openedRun ? 'run_detail' : 'runs',
    filters: {
      search: query.q,
      significance: query.significance,
      date_from: query.from,
      date_to: query.to,
      page: query.page,
      archived: query.include_archived,
    },
    selected: { run_id: openedRun?.run_id ?? null },
    loading: list.loading,
  })

  /**
   * Runs an action and reloads the list. Shows errors in an alert, because the button may be far
   * from the panel's error message.
   */
  const runActionAndReloadHistory = (
    name: string,
    work: () => Promise<unknown>,
    onDone?: () => void,
  ) =>
    void action.run(name, async () => {
      try {
        await work()
        onDone?.()
      } catch (failure) {
        const routineName = lastHistory?.subagent?.name
        alertAfterTyping([routineName, getErrorMessage(failure)].filter(Boolean).join(': '))
      }
      await list.reload()
    })

  return {
    list,
    lastHistory,
    action,
    query,
    changeQuery: (part: Partial<RunsQuery>) => setQuery({ ...query, page: 1, ...part }),
    /** Resets the filters, but not the page size. */
    resetFilters: () => setQuery({ ...DEFAULT_RUNS_QUERY, per_page: query.per_page }),
    openedRun,
    lastOpenedId,
    openRun,
    closeRun,
    runAgain: () =>
      // The number of runs shows whether an earlier click, whose response was lost, has started one.
      runActionAndReloadHistory('again', async () =>
        announce(await runAgain(routineId, lastHistory?.counts.total ?? null)),
      ),
    cancel({ run_id }: RoutineRun) {
      if (confirmAction(CANCEL_QUESTION))
        runActionAndReloadHistory(`cancel ${run_id}`, () => cancelRun(run_id))
    },
    annotate(run: RoutineRun) {
      if (confirmAction(REGENERATE_QUESTION))
        runActionAndReloadHistory(`annotate ${run.run_id}`, () => requestAnnotatedTarget(run))
    },
    toggleFindingArchived: (run: RoutineRun) =>
      runActionAndReloadHistory(`finding ${run.memory_id}`, () => toggleFindingArchived(run)),
    toggleRunArchived: (run: RoutineRun) =>
      runActionAndReloadHistory(
        `run ${run.run_id}`,
        () => toggleRunArchived(run),
        () => {
          announce(run.run_archived_at ? 'Restored.' : 'Deleted.')
          closeRunIfOpen(run)
        },
      ),
  }
}

export type RunHistory = ReturnType<typeof useRoutineRunHistory>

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

const REGENERATE_QUESTION =
  'Regenerate the annotated target PDF for this run? The prior output will remain in file history.'
