import { useLayoutEffect, useRef, useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useActionRunner, useLoad, useSelection } from '../../../kit/data/index.ts'
import { createConfirmIfPanelStillVisible, useToast } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { setRoutineResultArchived } from '../runRequests.ts'
import {
  archiveOrRestoreSelectedResults,
  DEFAULT_QUERY,
  loadRoutineResults,
  routineResultTitle,
  requestResultSelectionToken,
  type RoutineResult,
  type RoutineResultsQuery,
} from './results.ts'

export type Results = ReturnType<typeof useRoutineResults>

/**
 * Loads the results of routines. Returns them with the filters and with actions to open, delete and
 * restore them.
 */
export function useRoutineResults(isShown = true) {
  const [query, setQuery] = useState(DEFAULT_QUERY)
  const [opened, setOpened] = useState<RoutineResult | null>(null)
  /** ID of the result that was opened last. It gets the focus when the user returns to the list. */
  const [lastOpenedId, setLastOpenedId] = useState<number | null>(null)
  /** The filters of the visible list, or null while the list is hidden. */
  const visibleQuery = useRef<RoutineResultsQuery>(null)
  useLayoutEffect(() => {
    visibleQuery.current = isShown && !opened ? query : null
  })
  const action = useActionRunner()
  const toast = useToast()
  const announce = useToast('screen-reader')
  const list = useLoad(['routine results', query], (signal) => loadRoutineResults(query, signal), {
    enabled: isShown,
    keepPreviousData: true,
    reloadOnPageReturn: true,
  })
  const { pagination } = list.data ?? {}
  const selection = useSelection({
    shown: list.data?.findings.map(({ memory_id }) => memory_id),
    disabled: list.isPreviousData || action.isBusy('many'),
  })
  // If deleting results has removed the current page, go to the last one.
  const lastPage = Math.max(1, pagination?.last_page ?? query.page)
  if (!list.isPreviousData && query.page > lastPage) setQuery({ ...query, page: lastPage })

  usePanelAdapter(isShown ? getResultsAssistantContext(query, opened, list.loading) : {})

  return {
    list,
    action,
    selection,
    query,
    page: pagination?.current_page ?? 1,
    /**
     * Changes the filters of the list, and returns to its first page unless `part` contains a page.
     */
    changeQuery: (part: Partial<RoutineResultsQuery>) => setQuery({ ...query, page: 1, ...part }),
    reset: () => setQuery({ ...DEFAULT_QUERY, include_archived: query.include_archived }),

    opened,
    lastOpenedId,
    open(result: RoutineResult) {
      action.clearError()
      setLastOpenedId(result.memory_id)
      setOpened(result)
    },
    close() {
      action.clearError()
      setOpened(null)
    },

    toggleArchived: (result: RoutineResult) =>
      action.run(`result ${result.memory_id}`, routineResultTitle(result), async () => {
        await setRoutineResultArchived(result.memory_id, !result.archived_at)
        announce(result.archived_at ? 'Restored.' : 'Deleted.')
        setOpened((current) => (current?.memory_id === result.memory_id ? null : current))
        await list.reload()
      }),

    /**
     * Deletes or restores the selected results, or all that match the filters. Asks for
     * confirmation, with the number of results that the service has counted.
     */
    deleteOrRestoreMany: (restore: boolean, allMatching = false) =>
      action.run('many', async () => {
        const confirmLater = createConfirmIfPanelStillVisible()
        const bulkSelection = await requestResultSelectionToken(query, selection.ids, allMatching)
        // Don't ask if the list has changed in the meantime, because the question would seem to be
        // about the new results.
        if (visibleQuery.current !== query) return
        if (!confirmLater(getDeleteOrRestoreConfirmationText(bulkSelection.count, restore))) return
        const { changed } = await archiveOrRestoreSelectedResults(bulkSelection, restore)
        const count = formatCountWithNoun(changed ?? bulkSelection.count, 'result')
        toast(`${count} ${restore ? 'restored' : 'deleted'}.`)
        selection.clear()
        await list.reload()
      }),
  }
}

const getResultsAssistantContext = (
  query: RoutineResultsQuery,
  opened: RoutineResult | null,
  loading: boolean,
) => ({
  view: opened ? 'result' : 'results',
  selected: { routine_id: query.routine_id, result_id: opened?.memory_id ?? null },
  filters: {
    search: query.q,
    scope: query.scope,
    significance: query.significance,
    date_from: query.from,
    date_to: query.to,
    page: query.page,
  },
  loading,
})

const getDeleteOrRestoreConfirmationText = (count: number, isRestoring: boolean) =>
  isRestoring
    ? `Restore ${formatCountWithNoun(count, 'result')}? They will reappear in Routine Results.`
    : `Delete ${formatCountWithNoun(count, 'result')}? They can be restored with Show deleted. QV retains their searchable memory.`
