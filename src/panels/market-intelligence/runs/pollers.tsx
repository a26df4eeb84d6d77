import { useEffect, useEffectEvent, useRef } from 'react'
import { usePoll } from '../../../kit/data/index.ts'
import { Notice } from '../../../kit/ui/index.ts'
import { isResearchFinished } from '../records.ts'
import { loadListResearchProgress, loadResearchRuns } from '../requests.ts'
import { useSavedBusinessList } from '../results/useSavedBusinessList.ts'
import type { SearchTabName } from '../search/searchTab.ts'
import { useMarketState, useMarketPanel } from '../useMarket.ts'
import { getEndedRunsKey } from './notices.ts'

const POLL_INTERVAL_MS = 6000
const RUNS_UNREACHABLE = 'Could not refresh research progress. Saved work remains on the server.'

/** Polls the status of all research that runs on the server. Shows an error if this fails. */
export function ResearchRunsPoller() {
  const market = useMarketPanel()
  const reportRun = useMarketState(({ reports }) => reports.runId)
  const areRunsUnreachable = useMarketState((state) => state.areRunsUnreachable)
  const refreshResearchRuns = async (signal: AbortSignal) => {
    try {
      const runs = await loadResearchRuns(signal)
      if (signal.aborted) return
      market.updateRuns(runs)
    } catch (failure) {
      if (signal.aborted) return
      market.markRunsUnreachable()
      throw failure
    }
  }
  usePoll(refreshResearchRuns, { everyMs: POLL_INTERVAL_MS, firstRun: 'now' })
  // After a report was requested, check its status immediately.
  const pollNow = useEffectEvent(() =>
    refreshResearchRuns(new AbortController().signal).catch(() => {}),
  )
  useEffect(() => {
    if (reportRun !== null) void pollNow()
  }, [reportRun])
  return areRunsUnreachable && <Notice tone="error">{RUNS_UNREACHABLE}</Notice>
}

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

/** Reloads the opened list when research on it has finished, and when the user opens it again. */
function useReloadAfterResearchOrReopening(
  tabName: SearchTabName,
  listId: number | null,
  reloadList: () => Promise<unknown>,
) {
  /**
   * Changes when research on the list finishes. Empty if none has finished, and null until the
   * status of all research has loaded.
   */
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

    const isFirstStatus = previous.endedRunsKey === null
    const hasResearchFinished =
      !isFirstStatus && Boolean(endedRunsKey) && endedRunsKey !== previous.endedRunsKey
    const wasReopened = openTarget !== null && openTarget !== previous.openTarget
    if (hasResearchFinished || wasReopened) void reload()
  }, [listId, endedRunsKey, openTarget])
}
