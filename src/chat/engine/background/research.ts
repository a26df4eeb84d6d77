import { createStore } from 'zustand/vanilla'
import { emitAppEvent } from '../../../lib/events.ts'
import type { ResearchState, ResearchStore } from '../contract.ts'
import type { Conversation } from '../conversation.ts'
import type { DeepResearchStatus } from '../records.ts'
import { appendReceivedMessages } from './appendReceivedMessages.ts'
import { findResearchRun, isResearchUnfinished } from './findResearchRun.ts'
import type { UpdateCheck } from './pollForUpdates.ts'
import { createResearchActions, requestResearch } from './researchActions.ts'
import { createResearchSelection } from './researchSelection.ts'
import { readResearchList, readResearchRun, type ResearchReport } from './researchStatus.ts'

const NO_RESEARCH: ResearchState = {
  active: [],
  selectedId: null,
  selectedRun: null,
  cancelling: [],
  isSavingPdf: false,
  error: null,
}

export type Research = ReturnType<typeof createResearchTracker>

/**
 * Tracks the deep research runs of the open conversation. Each run has these steps:
 *
 * 1. When it's queued, `track` adds it to `pendingRuns`, and to the displayed runs (`active`).
 * 2. `check` loads its progress while it is in `pendingRuns`.
 * 3. When its report arrives, it is removed from both, and added to `reportedRunIds`. If it ends
 *    without a report, the service no longer lists it, and it is only removed.
 */
export function createResearchTracker(conversation: Conversation) {
  const researchState = createStore<ResearchState>(() => NO_RESEARCH)
  const { getState, setState, subscribe } = researchState
  /**
   * The runs that may not have ended, in all conversations. Maps the ID of each run, which the
   * service calls `operation_uuid`, to the ID of its conversation.
   */
  const pendingRuns = new Map<string, number>()
  /**
   * IDs of the runs whose report has arrived since the conversation was opened. The service sends
   * each report repeatedly, but it's handled once.
   */
  const reportedRunIds = new Set<string>()
  const selection = createResearchSelection(researchState, (runId, threadId) =>
    pendingRuns.set(runId, threadId),
  )

  conversation.subscribe((state, before) => {
    if (state.visitCount === before.visitCount) return
    selection.ignorePendingDetails()
    reportedRunIds.clear()
    setState(NO_RESEARCH)
  })

  /** Starts tracking a run that was just queued, and selects it. */
  function track(runId: string, threadId: number) {
    pendingRuns.set(runId, threadId)
    if (threadId === conversation.getState().threadId) showQueuedRun(runId, threadId)
    emitAppEvent('quorvin:web-research-updated')
  }

  /** Displays a run that isn't in the service's list yet. */
  function showQueuedRun(runId: string, threadId: number) {
    const { active } = getState()
    if (hasRun(active, runId)) return
    const last_activity_at = new Date().toISOString()
    const queuedRun = { operation_uuid: runId, thread_id: threadId, last_activity_at }
    setState({ active: [...active, readResearchRun(queuedRun)], error: null })
    selection.select(runId, null)
    openPanelIfRoom()
  }

  /**
   * Requests the list of runs when a conversation is opened, and after that only while one of its
   * runs is pending.
   */
  const check: UpdateCheck = async ({ threadId, signal, isFirst }) => {
    const expectedRunIds = [...pendingRuns.keys()]
    const hasPendingRun = [...pendingRuns.values()].includes(threadId)
    if (!isFirst && !hasPendingRun) return
    const response = await requestResearch('/api/web-research/background', {
      query: { thread_id: threadId, after_message_id: 0 },
      timeoutMs: 10_000,
      signal,
    })
    if (signal.aborted) return
    const { runs, reports } = readResearchList(response)
    const endedRunIds = updatePendingRuns(threadId, runs, expectedRunIds)
    // Contains the last status of the runs that are no longer displayed after this.
    const stateBefore = getState()
    showActiveRuns(threadId, runs)
    for (const report of reports) handleReport(threadId, report)
    handleEndWithoutReport(endedRunIds, stateBefore)
    emitAppEvent('quorvin:web-research-updated')
  }

  /**
   * Updates `pendingRuns` from the service's list, and returns the IDs of the runs that have ended.
   * `expectedRunIds` are the runs that were pending when the list was requested: later ones can't be
   * in it yet.
   */
  function updatePendingRuns(
    threadId: number,
    runs: readonly DeepResearchStatus[],
    expectedRunIds: readonly string[],
  ): string[] {
    const endedRunIds = expectedRunIds.filter(
      (runId) => pendingRuns.get(runId) === threadId && !hasRun(runs, runId),
    )
    for (const runId of endedRunIds) pendingRuns.delete(runId)
    for (const run of runs) pendingRuns.set(run.operation_uuid, run.thread_id)
    return endedRunIds
  }

  /** Displays the listed runs of the conversation. Selects the first one if none is selected. */
  function showActiveRuns(threadId: number, runs: readonly DeepResearchStatus[]) {
    const threadRuns = runs.filter(({ thread_id }) => thread_id === threadId)
    // Keep runs that were queued after the list was requested, because it doesn't include them.
    // Runs that have ended are no longer in `pendingRuns`.
    const wasQueuedSinceRequest = ({ operation_uuid }: DeepResearchStatus) =>
      pendingRuns.has(operation_uuid) && !hasRun(runs, operation_uuid)
    setState(({ active }) => ({ active: [...threadRuns, ...active.filter(wasQueuedSinceRequest)] }))
    const [firstRun] = threadRuns
    if (!firstRun || getState().selectedId) return
    selection.select(firstRun.operation_uuid, firstRun)
    openPanelIfRoom()
  }

  /** Adds the report to the conversation, and displays the final status of its run. */
  function handleReport(threadId: number, { runId, message }: ResearchReport) {
    if (reportedRunIds.has(runId)) return
    reportedRunIds.add(runId)
    pendingRuns.delete(runId)
    // Contains the last status of the run, which is removed from the list now.
    const stateBefore = getState()
    setState(({ active }) => ({ active: active.filter((run) => run.operation_uuid !== runId) }))
    if (stateBefore.selectedId === runId) {
      openPanelIfRoom()
      showFinalStatus(runId, stateBefore)
    }
    void appendReceivedMessages(conversation, threadId, [message])
  }

  /** Loads the final status of the selected run if it has ended without a report. */
  function handleEndWithoutReport(endedRunIds: readonly string[], stateBefore: ResearchState) {
    const { selectedId } = stateBefore
    if (!selectedId || !endedRunIds.includes(selectedId) || reportedRunIds.has(selectedId)) return
    showFinalStatus(selectedId, stateBefore)
  }

  /** Displays the last known status of a run that has ended, and loads its final one. */
  function showFinalStatus(runId: string, stateBefore: ResearchState) {
    void selection.selectAndLoadDetails(runId, findResearchRun(stateBefore, runId))
  }

  const openPanel = () => conversation.setState({ sidePanel: 'deep_research' })
  /**
   * Opens the panel automatically, unless it would cover the text field, where the user may be
   * typing.
   */
  const openPanelIfRoom = () => {
    if (!conversation.ports.isNarrow()) openPanel()
  }

  const store: ResearchStore = {
    getState,
    subscribe,

    async selectResearchOperation(runId, lastStatus) {
      if (!runId) return
      openPanel()
      await selection.selectAndLoadDetails(runId, lastStatus)
    },

    ...createResearchActions(conversation, researchState, selection.ignorePendingDetails),
  }

  return {
    store,
    track,
    check,

    /**
     * Stops tracking a run, because the history contains its report. If the run is still displayed
     * as running, it is kept until the next check has loaded its final status.
     */
    stopTrackingIfFinished(runId: string) {
      if (!isResearchUnfinished(getState(), runId)) pendingRuns.delete(runId)
    },
  }
}

const hasRun = (runs: readonly DeepResearchStatus[], runId: string): boolean =>
  runs.some((run) => run.operation_uuid === runId)
