import { useEffect, useEffectEvent, useRef } from 'react'
import { usePoll } from '../../../kit/data/index.ts'
import { isResearchFinished } from '../records.ts'
import { loadListResearchProgress } from '../requests.ts'
import { useSavedBusinessList } from '../results/useSavedBusinessList.ts'
import type { SearchTabName } from '../search/searchTab.ts'
import { useMarket, useMarketState } from '../useMarket.ts'
import { getEndedRunsKey } from './notices.ts'
import { POLL_INTERVAL_MS } from './ResearchRunsPoller.tsx'

/** Polls the progress of the list that is opened in a tab, even while another tab is displayed. */
export function ListResearchProgressPoller({ tabName }: { tabName: SearchTabName }) {
  const market = useMarket()
  const listId = useMarketState(({ searchTabs }) => searchTabs[tabName].listId)
  const isDone = useMarketState(({ searchTabs }) => {
    const { progress } = searchTabs[tabName]
    return progress !== null && isResearchFinished(progress)
  })
  const list = useSavedBusinessList(listId)
  usePoll(
    async (signal) => {
      if (listId === null) return
      const progress = await loadListResearchProgress(listId, signal)
      if (signal.aborted) return
      if (isResearchFinished(progress)) await list.reload()
      market.updateProgress(tabName, listId, progress)
    },
    { everyMs: POLL_INTERVAL_MS, firstRun: 'now', enabled: listId !== null && !isDone },
  )
  return (
    listId !== null && <ListReloader key={listId} tabName={tabName} listId={listId} list={list} />
  )
}

interface ListReloaderProps {
  tabName: SearchTabName
  listId: number
  list: Pick<ReturnType<typeof useSavedBusinessList>, 'reload'>
}

/**
 * Reloads the opened list when the user opens it again, and when any research on it has finished. The
 * progress above only includes the research on the whole list, but not that on single businesses,
 * such as contact lookups.
 */
function ListReloader({ tabName, listId, list }: ListReloaderProps) {
  /** Changes when research on the list finishes. Null until its status has loaded. */
  const endedRunsKey = useMarketState(({ runs }) => runs && getEndedRunsKey(runs, listId))
  /** Changes each time the list is opened. */
  const openTarget = useMarketState(({ searchTabs }) => searchTabs[tabName].openTarget)
  const previous = useRef({ endedRunsKey, openTarget })
  const reload = useEffectEvent(list.reload)
  useEffect(() => {
    const { endedRunsKey: previousKey, openTarget: previousTarget } = previous.current
    previous.current = { endedRunsKey, openTarget }
    const wasReopened = openTarget !== previousTarget
    const isFirstStatus = previousKey === null
    const hasResearchFinished =
      !isFirstStatus && Boolean(endedRunsKey) && endedRunsKey !== previousKey
    if (wasReopened || hasResearchFinished) void reload()
  }, [endedRunsKey, openTarget])
  return null
}
