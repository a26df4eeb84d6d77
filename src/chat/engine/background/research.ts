import { createStore } from 'zustand/vanilla'
import { emitAppEvent } from '../../../lib/events.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { createHttpClient } from '../../../lib/http.ts'
import { isObjectWithFields, type Fields } from '../../../lib/read.ts'
import { createLatestRequestTracker } from '../../../lib/requestSequence.ts'
import { path } from '../../../lib/urls.ts'
import type { ResearchState, ResearchStore } from '../contract.ts'
import type { Conversation } from '../conversation.ts'
import type { DeepResearchStatus } from '../records.ts'
import { appendReceivedMessages } from './appendReceivedMessages.ts'
import { updatePendingRuns, type PendingResearchRuns } from './pendingResearchRuns.ts'
import type { UpdateCheck } from './pollForUpdates.ts'
import { createResearchActions } from './researchActions.ts'
import {
  findResearchRun,
  isResearchFinished,
  isResearchUnfinished,
  readResearchList,
  readResearchRun,
  type ResearchReport,
} from './researchStatus.ts'

const NO_RESEARCH: ResearchState = {
  active: [],
  selectedId: null,
  selectedRun: null,
  cancelling: [],
  isSavingPdf: false,
  error: null,
}

const request = createHttpClient({ errorSources: ['error'], fallback: '', xhr: true })

export type Research = ReturnType<typeof createResearchTracker>

/**
 * Tracks the deep research runs of the open conversation, and the one that is displayed in the
 * panel.
 */
export function createResearchTracker(conversation: Conversation) {
  const { ports } = conversation
  const researchState = createStore<ResearchState>(() => NO_RESEARCH)
  const { getState, setState, subscribe } = researchState
  const pendingRuns: PendingResearchRuns = new Map()
  /**
   * IDs of the runs whose report has arrived since the conversation was opened. The service sends
   * each report repeatedly, but it's handled once.
   */
  const reportedRunIds = new Set<string>()
  const detailRequests = createLatestRequestTracker()

  conversation.subscribe((state, before) => {
    if (state.visit === before.visit) return
    detailRequests.invalidate()
    reportedRunIds.clear()
    setState(NO_RESEARCH)
  })

  const selectRun = (selectedId: string, selectedRun: DeepResearchStatus | null) => {
    detailRequests.invalidate()
    setState({ selectedId, selectedRun })
  }
  const openPanel = () => conversation.setState({ sidePanel: 'deep_research' })
  /**
   * Opens the panel automatically, unless it would cover the text field, where the user may be
   * typing.
   */
  const openPanelIfRoom = () => {
    if (!ports.isNarrow()) openPanel()
  }

  /** Displays the last status of a run until its details have loaded. */
  async function selectRunAndLoadDetails(
    runId: string,
    lastStatus: DeepResearchStatus | undefined,
  ) {
    selectRun(runId, lastStatus ?? findResearchRun(getState(), runId))
    setState({ error: null })
    const isNewest = detailRequests.start()
    try {
      const { research } = await request(path`/api/web-research/background/${runId}`, {
        fallback: 'Deep Research details are unavailable.',
      })
      if (!isNewest() || !isObjectWithFields(research)) return
      const selectedRun = readResearchRun(research)
      setState({ selectedRun })
      // The service's list may not contain the run yet, so keep checking for it.
      if (selectedRun.thread_id && !isResearchFinished(selectedRun))
        pendingRuns.set(runId, selectedRun.thread_id)
    } catch (error) {
      if (isNewest()) setState({ error: getErrorMessage(error) })
    }
  }

  const store: ResearchStore = {
    getState,
    subscribe,

    async selectResearchOperation(runId, lastStatus) {
      if (!runId) return
      openPanel()
      await selectRunAndLoadDetails(runId, lastStatus)
    },

    ...createResearchActions(conversation, researchState, detailRequests.invalidate),
  }

  /**
   * Applies the service's list of runs to the open conversation. `expectedRunIds` are the runs that
   * were pending when the list was requested.
   */
  function applyResearchRunsResponse(
    threadId: number,
    response: Fields,
    expectedRunIds: readonly string[],
  ) {
    const { runs, reports } = readResearchList(response)
    const endedRunIds = updatePendingRuns(pendingRuns, threadId, runs, expectedRunIds)
    const { selectedId } = getState()
    // Look up the selected run before it may be removed from the list.
    const lastStatus = findResearchRun(getState(), selectedId) ?? undefined
    showActiveRuns(threadId, runs)
    // Handle the reports before the next condition, because they are added to `reportedRunIds`.
    for (const report of reports) handleReport(threadId, report)
    // The selected run has ended without a report. Load its details to get the final status.
    if (selectedId && endedRunIds.includes(selectedId) && !reportedRunIds.has(selectedId))
      void selectRunAndLoadDetails(selectedId, lastStatus)
    emitAppEvent('quorvin:web-research-updated')
  }

  /** Displays the listed runs of the conversation. Selects the first one if none is selected. */
  function showActiveRuns(threadId: number, runs: readonly DeepResearchStatus[]) {
    const threadRuns = runs.filter(({ thread_id }) => thread_id === threadId)
    // Keep runs that were queued after the list was requested, because it doesn't include them.
    const wasQueuedSinceRequest = ({ operation_uuid }: DeepResearchStatus) =>
      pendingRuns.has(operation_uuid) && !runs.some((run) => run.operation_uuid === operation_uuid)
    setState(({ active }) => ({ active: [...threadRuns, ...active.filter(wasQueuedSinceRequest)] }))
    const [firstRun] = threadRuns
    if (!firstRun || getState().selectedId) return
    selectRun(firstRun.operation_uuid, firstRun)
    openPanelIfRoom()
  }

  function handleReport(threadId: number, { runId, message }: ResearchReport) {
    if (reportedRunIds.has(runId)) return
    reportedRunIds.add(runId)
    pendingRuns.delete(runId)
    const { selectedId } = getState()
    // Look up the run before it's removed from the list.
    const lastStatus = findResearchRun(getState(), runId) ?? undefined
    setState(({ active }) => ({ active: active.filter((run) => run.operation_uuid !== runId) }))
    if (selectedId === runId) {
      openPanelIfRoom()
      void selectRunAndLoadDetails(runId, lastStatus)
    }
    void appendReceivedMessages(conversation, threadId, [message])
  }

  return {
    store,

    /** Starts tracking a run that was just queued, and selects it. */
    track(runId: string, threadId: number) {
      pendingRuns.set(runId, threadId)
      const { active } = getState()
      const isInOpenThread = threadId === conversation.getState().threadId
      const isShown = active.some((run) => run.operation_uuid === runId)
      if (isInOpenThread && !isShown) {
        const last_activity_at = new Date().toISOString()
        const queuedRun = { operation_uuid: runId, thread_id: threadId, last_activity_at }
        setState({ active: [...active, readResearchRun(queuedRun)], error: null })
        selectRun(runId, null)
        openPanelIfRoom()
      }
      emitAppEvent('quorvin:web-research-updated')
    },

    /**
     * Stops tracking a run, because the history contains its report. If the run is still displayed
     * as running, it is kept until the next check has loaded its final status.
     */
    forget(runId: string) {
      if (!isResearchUnfinished(getState(), runId)) pendingRuns.delete(runId)
    },

    /**
     * Requests the list of runs when a conversation is opened, and after that only while one of its
     * runs is pending.
     */
    check: (async ({ threadId, signal, isFirst }) => {
      const expectedRunIds = [...pendingRuns.keys()]
      const hasPendingRun = [...pendingRuns.values()].includes(threadId)
      if (!isFirst && !hasPendingRun) return
      const response = await request('/api/web-research/background', {
        query: { thread_id: threadId, after_message_id: 0 },
        timeoutMs: 10_000,
        signal,
      })
      if (!signal.aborted) applyResearchRunsResponse(threadId, response, expectedRunIds)
    }) satisfies UpdateCheck,
  }
}
