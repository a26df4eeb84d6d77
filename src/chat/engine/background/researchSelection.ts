import type { StoreApi } from 'zustand/vanilla'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { isObjectWithFields } from '../../../lib/read.ts'
import { createLatestRequestTracker } from '../../../lib/requestSequence.ts'
import { path } from '../../../lib/urls.ts'
import type { ResearchState } from '../contract.ts'
import type { DeepResearchStatus } from '../records.ts'
import { findResearchRun } from './findResearchRun.ts'
import { requestResearch } from './researchActions.ts'
import { isResearchFinished, readResearchRun } from './researchStatus.ts'

/**
 * Manages which research run the panel displays. Calls `trackRun` for a selected run that hasn't
 * ended, because the service's list of runs may not contain it yet.
 */
export function createResearchSelection(
  { getState, setState }: StoreApi<ResearchState>,
  trackRun: (runId: string, threadId: number) => void,
) {
  const detailRequests = createLatestRequestTracker()

  function select(selectedId: string, selectedRun: DeepResearchStatus | null) {
    detailRequests.invalidate()
    setState({ selectedId, selectedRun })
  }

  /** Selects a run, and displays its last known status until its details have loaded. */
  async function selectAndLoadDetails(
    runId: string,
    lastStatus: DeepResearchStatus | null | undefined,
  ) {
    select(runId, lastStatus ?? findResearchRun(getState(), runId))
    setState({ error: null })
    const isNewest = detailRequests.start()
    try {
      const { research } = await requestResearch(path`/api/web-research/background/${runId}`, {
        fallbackMessage: 'Deep Research details are unavailable.',
      })
      if (!isNewest() || !isObjectWithFields(research)) return
      const selectedRun = readResearchRun(research)
      setState({ selectedRun })
      if (selectedRun.thread_id && !isResearchFinished(selectedRun))
        trackRun(runId, selectedRun.thread_id)
    } catch (error) {
      if (isNewest()) setState({ error: getErrorMessage(error) })
    }
  }

  return {
    select,
    selectAndLoadDetails,
    /** Called when pending responses with details of the selected run are outdated. */
    ignorePendingDetails: detailRequests.invalidate,
  }
}
