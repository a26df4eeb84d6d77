import { useEffect, useEffectEvent } from 'react'
import { usePoll } from '../../../kit/data/index.ts'
import { Notice } from '../../../kit/ui/index.ts'
import { loadResearchRuns } from '../requests.ts'
import { useMarketState, useMarket } from '../useMarket.ts'

export const POLL_INTERVAL_MS = 6000
const RUNS_UNREACHABLE = 'Could not refresh research progress. Saved work remains on the server.'

/** Polls the status of all research that runs on the server. Shows an error if this fails. */
export function ResearchRunsPoller() {
  const market = useMarket()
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
