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
  /**
   * The runs that may still be running, in all conversations. Maps the ID of the run, which the
   * service calls `operation_uuid`, to the ID of its conversation.
   */
  const pendingRunThreads = new Map<string, number>()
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

  const selectResearchRun = (selectedId: string, selectedRun: DeepResearchStatus | null) => {
    detailRequests.invalidate()
    setState({ selectedId, selectedRun })
  }
  const openResearchPanel = () => conversation.setState({ sidePanel: 'deep_research' })
  /**
   * Opens the panel automatically, unless it would cover the text field, where the user may be
   * typing.
   */
  const openResearchPanelIfRoom = () => {
    if (!ports.isNarrow()) openResearchPanel()
  }

  /** Displays the last status of a run until its details have loaded. */
  async function selectAndLoadResearchRun(
    runId: string,
    lastStatus: DeepResearchStatus | undefined,
  ) {
    selectResearchRun(runId, lastStatus ?? findResearchRun(getState(), runId))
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
        pendingRunThreads.set(runId, selectedRun.thread_id)
    } catch (error) {
      if (isNewest()) setState({ error: getErrorMessage(error) })
    }
  }

  const store: ResearchStore = {
    getState,
    subscribe,

    async selectResearchOperation(runId, lastStatus) {
      if (!runId) return
      openResearchPanel()
      await selectAndLoadResearchRun(runId, lastStatus)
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
    const endedRunIds = updatePendingRuns(threadId, runs, expectedRunIds)
    const { selectedId } = getState()
    // Look up the selected run before it may be removed from the list.
    const lastStatus = findResearchRun(getState(), selectedId) ?? undefined
    showActiveRuns(threadId, runs)
    for (const report of reports) handleCompletedResearch(threadId, report)
    // The selected run has ended without a report. Load its details to get the final status.
    if (selectedId && endedRunIds.includes(selectedId) && !reportedRunIds.has(selectedId))
      void selectAndLoadResearchRun(selectedId, lastStatus)
    emitAppEvent('quorvin:web-research-updated')
  }

  /**
   * Adds the listed runs to `pendingRunThreads`. Removes and returns the expected runs of the
   * conversation that are no longer listed, because they have ended.
   */
  function updatePendingRuns(
    threadId: number,
    runs: readonly DeepResearchStatus[],
    expectedRunIds: readonly string[],
  ) {
    for (const run of runs) pendingRunThreads.set(run.operation_uuid, run.thread_id)
    const endedRunIds = expectedRunIds.filter(
      (runId) =>
        pendingRunThreads.get(runId) === threadId &&
        !runs.some(({ operation_uuid }) => operation_uuid === runId),
    )
    for (const runId of endedRunIds) pendingRunThreads.delete(runId)
    return endedRunIds
  }

  /** Displays the listed runs of the conversation. Selects the first one if none is selected. */
  function showActiveRuns(threadId: number, runs: readonly DeepResearchStatus[]) {
    const threadRuns = runs.filter(({ thread_id }) => thread_id === threadId)
    // Keep runs that were queued after the list was requested, because it doesn't include them.
    const wasQueuedSinceRequest = ({ operation_uuid }: DeepResearchStatus) =>
      pendingRunThreads.has(operation_uuid) &&
      !runs.some((run) => run.operation_uuid === operation_uuid)
    setState(({ active }) => ({ active: [...threadRuns, ...active.filter(wasQueuedSinceRequest)] }))
    const [firstRun] = threadRuns
    if (!firstRun || getState().selectedId) return
    selectResearchRun(firstRun.operation_uuid, firstRun)
    openResearchPanelIfRoom()
  }

  function handleCompletedResearch(threadId: number, { runId, message }: ResearchReport) {
    if (reportedRunIds.has(runId)) return
    reportedRunIds.add(runId)
    pendingRunThreads.delete(runId)
    const { selectedId } = getState()
    // Look up the run before it's removed from the list.
    const lastStatus = findResearchRun(getState(), runId) ?? undefined
    setState(({ active }) => ({ active: active.filter((run) => run.operation_uuid !== runId) }))
    if (selectedId === runId) {
      openResearchPanelIfRoom()
      void selectAndLoadResearchRun(runId, lastStatus)
    }
    void appendReceivedMessages(conversation, threadId, [message])
  }

  return {
    store,

    /** Starts tracking a run that was just queued, and selects it. */
    track(runId: string, threadId: number) {
      pendingRunThreads.set(runId, threadId)
      const { active } = getState()
      const isInOpenThread = threadId === conversation.getState().threadId
      const isShown = active.some((run) => run.operation_uuid === runId)
      if (isInOpenThread && !isShown) {
        const last_activity_at = new Date().toISOString()
        const queuedRun = { operation_uuid: runId, thread_id: threadId, last_activity_at }
        setState({ active: [...active, readResearchRun(queuedRun)], error: null })
        selectResearchRun(runId, null)
        openResearchPanelIfRoom()
      }
      emitAppEvent('quorvin:web-research-updated')
    },

    /**
     * Stops tracking a run, because the history contains its report. If the run is still displayed
     * as running, it is kept until the next check has loaded its final status.
     */
    forget(runId: string) {
      if (!isResearchUnfinished(getState(), runId)) pendingRunThreads.delete(runId)
    },

    /**
     * Requests the list of runs when a conversation is opened, and after that only while one of its
     * runs is pending.
     */
    check: (async ({ threadId, signal, isFirst }) => {
      const expectedRunIds = [...pendingRunThreads.keys()]
      const hasPendingRun = [...pendingRunThreads.values()].includes(threadId)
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
