import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useActionRunner } from '../../../kit/data/index.ts'
import { alertAfterTyping, confirmAction, useToast } from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { CANCEL_QUESTION, cancelRun } from '../runRequests.ts'
import {
  DEFAULT_RUNS_QUERY,
  createAnnotatedTarget,
  requestRunAgain,
  archiveOrRestoreFinding,
  archiveOrRestoreRun,
  type RoutineRun,
  type RunsQuery,
} from './runs.ts'
import { useOpenedRun } from './useOpenedRun.ts'
import { useRoutineRuns } from './useRoutineRuns.ts'

/**
 * The run history of a routine, its filters, the opened run, and the actions for single runs. What a
 * run has found is a "finding", which the assistant remembers. Both can be archived, which users
 * know as "Delete" and "Restore".
 */
export function useRoutineRunHistory(routineId: number) {
  const { query, setQuery, list, lastLoadedHistory } = useRoutineRuns(routineId)
  const { openedRun, lastOpenedId, openRun, closeRun, closeRunIfOpen } = useOpenedRun(
    list.data?.runs ?? [],
  )
  const action = useActionRunner()
  const announce = useToast('screen-reader')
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
  const runActionAndReloadHistory = (name: string, work: () => Promise<unknown>) =>
    void action.run(name, async () => {
      try {
        await work()
      } catch (failure) {
        const routineName = lastLoadedHistory?.subagent?.name
        alertAfterTyping([routineName, getErrorMessage(failure)].filter(Boolean).join(': '))
      }
      await list.reload()
    })

  return {
    list,
    lastLoadedHistory,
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
        announce(
          await requestRunAgain(routineId, {
            knownRunCount: lastLoadedHistory?.counts.total ?? null,
          }),
        ),
      ),
    cancel({ run_id }: RoutineRun) {
      if (confirmAction(CANCEL_QUESTION))
        runActionAndReloadHistory(`cancel ${run_id}`, () => cancelRun(run_id))
    },
    requestAnnotatedTarget(run: RoutineRun) {
      if (confirmAction(ANNOTATED_TARGET_QUESTION))
        runActionAndReloadHistory(`annotate ${run.run_id}`, () => createAnnotatedTarget(run))
    },
    toggleFindingArchived: (run: RoutineRun) =>
      runActionAndReloadHistory(`finding ${run.memory_id}`, () => archiveOrRestoreFinding(run)),
    toggleRunArchived: (run: RoutineRun) =>
      runActionAndReloadHistory(`run ${run.run_id}`, async () => {
        await archiveOrRestoreRun(run)
        announce(run.run_archived_at ? 'Restored.' : 'Deleted.')
        closeRunIfOpen(run)
      }),
  }
}

export type RunHistoryState = ReturnType<typeof useRoutineRunHistory>

const ANNOTATED_TARGET_QUESTION =
  'Regenerate the annotated target PDF for this run? The prior output will remain in file history.'
