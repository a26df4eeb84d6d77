import { useEffect, useEffectEvent, useRef } from 'react'
import { usePoll } from '../../../kit/data/index.ts'
import { isResearchFinished } from '../records.ts'
import { loadListResearchProgress } from '../requests.ts'
import { useSavedBusinessList } from '../results/useSavedBusinessList.ts'
import type { SearchTabName } from '../search/searchTab.ts'
import { useMarketPanel, useMarketState } from '../useMarket.ts'
import { getEndedRunsKey } from './notices.ts'
import { POLL_INTERVAL_MS } from './ResearchRunsPoller.tsx'

/** Polls the progress of the list that is opened in a tab, even while another tab is displayed. */
export function ListResearchProgressPoller({ tabName }: { tabName: SearchTabName }) {
  const market = useMarketPanel()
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
  useReloadAfterResearchOrReopening(tabName, listId, list.reload)
  return null
}

/**
 * Reloads the opened list when the user opens it again, and when any research on it has finished. The
 * progress above only includes the research on the whole list, but not that on single businesses,
 * such as contact lookups.
 */
function useReloadAfterResearchOrReopening(
  tabName: SearchTabName,
  listId: number | null,
  reloadList: () => Promise<unknown>,
) {
  /** Changes when research on the list finishes. Null until its status has loaded. */
  const endedRunsKey = useMarketState(({ runs }) =>
    runs === null || listId === null ? null : getEndedRunsKey(runs, listId),
  )
  /** Changes each time a list is opened, even if it's the same list. */
  const openTarget = useMarketState(({ searchTabs }) => searchTabs[tabName].openTarget)
  const previousState = useRef({ listId, endedRunsKey, openTarget })
  const reload = useEffectEvent(reloadList)
  useEffect(() => {
    const previous = previousState.current
    previousState.current = { listId, endedRunsKey, openTarget }
    // The list was closed, or another one was opened, which loads anyway.
    if (previous.listId !== listId) return

    const wasStatusLoaded = previous.endedRunsKey !== null
    const hasEndedRuns = Boolean(endedRunsKey)
    const hasResearchFinished =
      wasStatusLoaded && hasEndedRuns && endedRunsKey !== previous.endedRunsKey
    const wasReopened = openTarget !== null && openTarget !== previous.openTarget
    if (hasResearchFinished || wasReopened) void reload()
  }, [listId, endedRunsKey, openTarget])
}
