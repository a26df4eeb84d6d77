import { useLayoutEffect, useRef, useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useAction, useLoad, useSelection } from '../../../kit/data/index.ts'
import { createLateQuestion, useToast } from '../../../kit/ui/index.ts'
import { plural } from '../../../lib/text.ts'
import { setResultDeleted } from '../routines.ts'
import {
  changeSelected,
  FIRST_QUERY,
  loadResults,
  routineResultTitle,
  selectResults,
  type RoutineResult,
  type RoutineResultsQuery,
} from './results.ts'

export type Results = ReturnType<typeof useResults>

/** What routines have found, and what the user can do with it. */
export function useResults(isShown = true) {
  const [query, setQuery] = useState(FIRST_QUERY)
  const [opened, setOpened] = useState<RoutineResult | null>(null)
  /** The one that was read last, where the list goes on. */
  const [lastRead, setLastRead] = useState<number | null>(null)
  /** Null while there is something else in the list's place. */
  const shownQuery = useRef<RoutineResultsQuery>(null)
  useLayoutEffect(() => {
    shownQuery.current = isShown && !opened ? query : null
  })
  const action = useAction()
  const toast = useToast()
  const say = useToast('heard')
  const list = useLoad(['routine results', query], (signal) => loadResults(query, signal), {
    when: isShown,
    keepOld: true,
    reloadOn: [],
  })
  const { pagination } = list.data ?? {}
  const selection = useSelection({
    shown: list.data?.findings.map(({ memory_id }) => memory_id),
    disabled: list.outdated || action.isBusy('many'),
  })
  // The list has become shorter.
  const lastPage = Math.max(1, pagination?.last_page ?? query.page)
  if (!list.outdated && query.page > lastPage) setQuery({ ...query, page: lastPage })

  usePanelAdapter(isShown ? factsOf(query, opened, list.loading) : {})

  return {
    list,
    action,
    selection,
    query,
    page: pagination?.current_page ?? 1,
    /** Another question begins on its first page. */
    ask: (part: Partial<RoutineResultsQuery>) => setQuery({ ...query, page: 1, ...part }),
    reset: () => setQuery({ ...FIRST_QUERY, include_archived: query.include_archived }),

    opened,
    lastRead,
    open(result: RoutineResult) {
      action.clearError()
      setLastRead(result.memory_id)
      setOpened(result)
    },
    close() {
      action.clearError()
      setOpened(null)
    },

    toggleDeleted: (result: RoutineResult) =>
      action.run(`result ${result.memory_id}`, routineResultTitle(result), async () => {
        await setResultDeleted(result.memory_id, !result.archived_at)
        say(result.archived_at ? 'Restored.' : 'Deleted.')
        setOpened((current) => (current?.memory_id === result.memory_id ? null : current))
        await list.reload()
      }),

    /** Asks with the number that the service has counted. */
    changeMany: (restore: boolean, isAll = false) =>
      action.run('many', async () => {
        const confirmLater = createLateQuestion()
        const chosen = await selectResults(query, selection.ids, isAll)
        // Its number would be taken for that of what is on the screen by now.
        if (shownQuery.current !== query) return
        if (!confirmLater(questionFor(chosen.count, restore))) return
        const { changed } = await changeSelected(chosen, restore)
        const count = plural(changed ?? chosen.count, 'result')
        toast(`${count} ${restore ? 'restored' : 'deleted'}.`)
        selection.clear()
        await list.reload()
      }),
  }
}

const factsOf = (query: RoutineResultsQuery, opened: RoutineResult | null, loading: boolean) => ({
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

const questionFor = (count: number, restore: boolean) =>
  restore
    ? `Restore ${plural(count, 'result')}? They will reappear in Routine Results.`
    : `Delete ${plural(count, 'result')}? They can be restored with Show deleted. QV retains their searchable memory.`
