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
   * Conversation IDs of research runs that may still be running, by operation ID. Includes other
   * conversations.
   */
  const threadIdsByRun = new Map<string, number>()
  /**
   * IDs of research runs that have finished since the conversation was opened. The service reports
   * them repeatedly, but each is handled once.
   */
  const finishedRuns = new Set<string>()
  const detailRequests = createLatestRequestTracker()

  conversation.subscribe((state, before) => {
    if (state.visit === before.visit) return
    detailRequests.invalidate()
    finishedRuns.clear()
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

  async function selectAndLoadResearchRun(
    selectedOperationId: string,
    lastStatus: DeepResearchStatus | undefined,
  ) {
    selectResearchRun(
      selectedOperationId,
      lastStatus ?? findResearchRun(getState(), selectedOperationId),
    )
    setState({ error: null })
    const isNewest = detailRequests.start()
    try {
      const { research } = await request(
        path`/api/web-research/background/${selectedOperationId}`,
        {
          fallback: 'Deep Research details are unavailable.',
        },
      )
      if (!isNewest() || !isObjectWithFields(research)) return
      const selectedRun = readResearchRun(research)
      setState({ selectedRun })
      // The service's list may not contain the run yet, so keep checking for it.
      if (selectedRun.thread_id && !isResearchFinished(selectedRun))
        threadIdsByRun.set(selectedOperationId, selectedRun.thread_id)
    } catch (error) {
      if (isNewest()) setState({ error: getErrorMessage(error) })
    }
  }

  const store: ResearchStore = {
    getState,
    subscribe,

    async selectResearchOperation(operation, record) {
      if (!operation) return
      openResearchPanel()
      await selectAndLoadResearchRun(operation, record)
    },

    ...createResearchActions(conversation, researchState, detailRequests.invalidate),
  }

  /** Applies the service's list of research runs to the open conversation. */
  function applyResearchRunsResponse(
    threadId: number,
    response: Fields,
    expectedRuns: readonly string[],
  ) {
    const { runs, reports } = readResearchList(response)
    const listedIds = new Set(runs.map(({ operation_uuid }) => operation_uuid))
    for (const run of runs) threadIdsByRun.set(run.operation_uuid, run.thread_id)
    // Expected runs of this conversation that are no longer listed have ended.
    const endedRuns = expectedRuns.filter(
      (operation) => threadIdsByRun.get(operation) === threadId && !listedIds.has(operation),
    )
    for (const operation of endedRuns) threadIdsByRun.delete(operation)

    // Keep runs that were queued after this request was sent, because the response doesn't include
    // them.
    const wasQueuedSinceRequest = ({ operation_uuid }: DeepResearchStatus) =>
      threadIdsByRun.has(operation_uuid) && !listedIds.has(operation_uuid)
    const threadRuns = runs.filter(({ thread_id }) => thread_id === threadId)
    const { selectedId } = getState()
    // Look up the selected run before it may be removed from the list.
    const lastStatus = findResearchRun(getState(), selectedId) ?? undefined
    setState(({ active }) => ({ active: [...threadRuns, ...active.filter(wasQueuedSinceRequest)] }))
    if (threadRuns[0] && !selectedId) {
      selectResearchRun(threadRuns[0].operation_uuid, threadRuns[0])
      openResearchPanelIfRoom()
    }
    for (const report of reports) handleCompletedResearch(threadId, report)
    // The selected run has ended without a report. Load its details to get the final status.
    if (selectedId && endedRuns.includes(selectedId) && !finishedRuns.has(selectedId))
      void selectAndLoadResearchRun(selectedId, lastStatus)
    emitAppEvent('quorvin:web-research-updated')
  }

  function handleCompletedResearch(threadId: number, { operation, message }: ResearchReport) {
    if (finishedRuns.has(operation)) return
    finishedRuns.add(operation)
    threadIdsByRun.delete(operation)
    const { selectedId } = getState()
    const lastStatus = findResearchRun(getState(), operation) ?? undefined
    setState(({ active }) => ({ active: active.filter((run) => run.operation_uuid !== operation) }))
    if (selectedId === operation) {
      openResearchPanelIfRoom()
      void selectAndLoadResearchRun(operation, lastStatus)
    }
    void appendReceivedMessages(conversation, threadId, [message])
  }

  return {
    store,

    track(operation: string, threadId: number) {
      threadIdsByRun.set(operation, threadId)
      const { active } = getState()
      const isShown = active.some((run) => run.operation_uuid === operation)
      if (threadId === conversation.getState().threadId && !isShown) {
        const last_activity_at = new Date().toISOString()
        const queuedRun = { operation_uuid: operation, thread_id: threadId, last_activity_at }
        setState({ active: [...active, readResearchRun(queuedRun)], error: null })
        selectResearchRun(operation, null)
        openResearchPanelIfRoom()
      }
      emitAppEvent('quorvin:web-research-updated')
    },

    /**
     * Stops tracking a research run, because the history contains its report. If the run is still
     * displayed as running, it is kept until the next check has loaded its final status.
     */
    forget(operation: string) {
      if (!isResearchUnfinished(getState(), operation)) threadIdsByRun.delete(operation)
    },

    /**
     * Requests the list of research runs when a conversation is opened, and after that only while
     * one of its runs is pending.
     */
    check: (async ({ threadId, signal, isFirst }) => {
      const expectedRuns = [...threadIdsByRun.keys()]
      if (!isFirst && !expectedRuns.some((operation) => threadIdsByRun.get(operation) === threadId))
        return
      const response = await request('/api/web-research/background', {
        query: { thread_id: threadId, after_message_id: 0 },
        timeoutMs: 10_000,
        signal,
      })
      if (!signal.aborted) applyResearchRunsResponse(threadId, response, expectedRuns)
    }) satisfies UpdateCheck,
  }
}
