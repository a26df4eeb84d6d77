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

type BulkChange = 'archive' | 'restore'
/** "matching" are all results that match the filters, also on other pages. */
type ChangedResults = 'selected' | 'matching'

/**
 * Loads the results of routines. Returns them with the filters and with actions to open, archive
 * and restore them. Users know archiving as "Delete."
 */
export function useRoutineResults(isShown = true) {
  const [query, setQuery] = useState(DEFAULT_QUERY)
  const [opened, setOpened] = useState<RoutineResult | null>(null)
  /** ID of the result that was opened last. It gets the focus when the user returns to the list. */
  const [lastOpenedId, setLastOpenedId] = useState<number | null>(null)
  const isListStillDisplayed = useIsListStillDisplayed(isShown && !opened, query)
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
  // If archiving results has removed the current page, go to the last one. React allows setting the
  // state during a render, and then renders again immediately.
  const lastPage = Math.max(1, pagination?.last_page ?? query.page)
  if (!list.isPreviousData && query.page > lastPage) setQuery({ ...query, page: lastPage })

  /** Asks for confirmation with the number of results, which the service has to count first. */
  const changeManyResults = (change: BulkChange, changedResults: ChangedResults) =>
    action.run('many', async () => {
      const confirmIfPanelStillVisible = createConfirmIfPanelStillVisible()
      const bulkSelection = await requestResultSelectionToken(
        query,
        selection.ids,
        changedResults === 'matching',
      )
      const question = getConfirmationQuestion(bulkSelection.count, change)
      // Don't ask if the user has closed the panel, changed the filters or opened a result. The
      // question would seem to be about what is displayed now.
      if (!isListStillDisplayed() || !confirmIfPanelStillVisible(question)) return
      const { changed } = await archiveOrRestoreSelectedResults(bulkSelection, change)
      const count = formatCountWithNoun(changed ?? bulkSelection.count, 'result')
      toast(`${count} ${change === 'restore' ? 'restored' : 'deleted'}.`)
      selection.clear()
      await list.reload()
    })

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

    archiveSelected: () => changeManyResults('archive', 'selected'),
    restoreSelected: () => changeManyResults('restore', 'selected'),
    archiveAllMatching: () => changeManyResults('archive', 'matching'),
  }
}

/**
 * Returns a function that returns whether the list is still displayed with these filters. Call it
 * after waiting for a response. Each change of the filters creates another `query` object.
 */
function useIsListStillDisplayed(isListDisplayed: boolean, query: RoutineResultsQuery) {
  const displayedQuery = useRef<RoutineResultsQuery>(null)
  useLayoutEffect(() => {
    displayedQuery.current = isListDisplayed ? query : null
  })
  return () => displayedQuery.current === query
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

const getConfirmationQuestion = (count: number, change: BulkChange) =>
  change === 'restore'
    ? `Restore ${formatCountWithNoun(count, 'result')}? They will reappear in Routine Results.`
    : `Delete ${formatCountWithNoun(count, 'result')}? They can be restored with Show deleted. QV retains their searchable memory.`
