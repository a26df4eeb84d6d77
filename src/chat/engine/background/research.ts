import { createStore } from 'zustand/vanilla'
import { alertAfterTyping } from '../../../kit/page/browserDialogs.ts'
import { emitAppEvent } from '../../../lib/events.ts'
import { createHttpClient } from '../../../lib/http.ts'
import { createLatestRequestTracker } from '../../../lib/requestSequence.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import type { ResearchState, ResearchStore } from '../contract.ts'
import type { Conversation } from '../conversation.ts'
import {
  parseNumericId,
  isObjectWithFields,
  toArrayOrEmpty,
  toTextOrEmpty,
  type Fields,
} from '../../../lib/read.ts'
import type { DeepResearchStatus, HistoryMessage } from '../records.ts'
import type { UpdateCheck } from './pollForUpdates.ts'
import { appendReceivedMessages } from './appendReceivedMessages.ts'
import { isResearchFinished, readResearchRun } from './researchStatus.ts'

const NO_RESEARCH: ResearchState = {
  active: [],
  selectedId: null,
  selectedRun: null,
  cancelling: [],
  isSavingPdf: false,
  error: null,
}

const request = createHttpClient({ errorSources: ['error'], fallback: '', xhr: true })
const once = createIdempotentClient(request)

const CANCEL_FAILED = 'Deep Research could not be cancelled.'
const SAVE_FAILED = 'The research PDF could not be saved.'

export type Research = ReturnType<typeof createResearchTracker>

/**
 * Manages deep research: all runs, the one that is displayed in the panel, and the user's actions.
 */
export function createResearchTracker(conversation: Conversation) {
  const { ports } = conversation
  const { getState, setState, subscribe } = createStore<ResearchState>(() => NO_RESEARCH)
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

  const isResearchUnfinished = (researchOperationId: string) => {
    const run = findResearchRun(getState(), researchOperationId)
    return run !== null && !isResearchFinished(run)
  }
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

  /**
   * Returns an error handler that displays the error in the panel, or as an alert if the user has
   * closed the panel.
   */
  const createResearchErrorHandler = (message: string) => {
    const isSameVisit = conversation.createVisitCheck()
    const isResearchPanelVisible = () =>
      isSameVisit() && conversation.getState().sidePanel === 'deep_research'
    return (error: unknown) =>
      isResearchPanelVisible()
        ? setState({ error: getErrorMessage(error) })
        : alertAfterTyping(message)
  }

  const store: ResearchStore = {
    getState,
    subscribe,

    async selectResearchOperation(operation, record) {
      if (!operation) return
      openResearchPanel()
      await selectAndLoadResearchRun(operation, record)
    },

    async cancelResearch(operation, summarize) {
      if (getState().cancelling.includes(operation)) return
      const handleError = createResearchErrorHandler(CANCEL_FAILED)
      setState(({ cancelling }) => ({ cancelling: [...cancelling, operation], error: null }))
      try {
        const response = await request(path`/api/web-research/background/${operation}/cancel`, {
          method: 'POST',
          json: { summarize },
          fallback: CANCEL_FAILED,
        })
        const changes = isObjectWithFields(response['research']) ? response['research'] : {}
        const status = toTextOrEmpty(changes['status']) || 'cancelling'
        // Don't update the run if it has ended before this response arrived.
        if (isResearchUnfinished(operation))
          setState(createResearchUpdater(operation, { ...changes, status, cancel_requested: true }))
        emitAppEvent('quorvin:web-research-updated')
      } catch (error) {
        handleError(error)
      } finally {
        setState(({ cancelling }) => ({ cancelling: cancelling.filter((id) => id !== operation) }))
      }
    },

    async saveResearchPdf(operation) {
      if (getState().isSavingPdf) return
      const isCurrent = conversation.createVisitCheck()
      const handleError = createResearchErrorHandler(SAVE_FAILED)
      setState({ isSavingPdf: true, error: null })
      try {
        const { file } = await once.add(path`/api/web-research/background/${operation}/save-pdf`, {
          fallback: SAVE_FAILED,
          isSuccess: ({ file }) => isObjectWithFields(file),
        })
        // Ignore the responses to earlier requests for the run's details, because they don't
        // include the PDF yet.
        if (getState().selectedId === operation) detailRequests.invalidate()
        setState(createResearchUpdater(operation, { saved_pdf: file }))
        ports.reloadFiles()
      } catch (error) {
        handleError(error)
      } finally {
        if (isCurrent()) setState({ isSavingPdf: false })
      }
    },
  }

  /** Applies the service's list of research runs to the open conversation. */
  function applyResearchRunsResponse(
    threadId: number,
    response: Fields,
    expectedRuns: readonly string[],
  ) {
    const runs = toArrayOrEmpty<unknown>(response['active'])
      .filter(isObjectWithFields)
      .map(readResearchRun)
      .filter(({ operation_uuid, thread_id }) => operation_uuid && thread_id)
    const isResearchRunListed = (operation: string) =>
      runs.some((run) => run.operation_uuid === operation)
    for (const run of runs) threadIdsByRun.set(run.operation_uuid, run.thread_id)
    const unlisted = expectedRuns.filter(
      (operation) => threadIdsByRun.get(operation) === threadId && !isResearchRunListed(operation),
    )
    for (const operation of unlisted) threadIdsByRun.delete(operation)

    // Keep runs that were queued after this request was sent, because the response doesn't include
    // them.
    const wasQueuedSinceRequest = (run: DeepResearchStatus) =>
      threadIdsByRun.has(run.operation_uuid) && !isResearchRunListed(run.operation_uuid)
    const threadRuns = runs.filter(({ thread_id }) => thread_id === threadId)
    const { selectedId } = getState()
    const lastStatus = findResearchRun(getState(), selectedId) ?? undefined
    setState(({ active }) => ({ active: [...threadRuns, ...active.filter(wasQueuedSinceRequest)] }))
    if (threadRuns[0] && !selectedId) {
      selectResearchRun(threadRuns[0].operation_uuid, threadRuns[0])
      openResearchPanelIfRoom()
    }
    for (const completion of toArrayOrEmpty<unknown>(response['completions']).filter(
      isObjectWithFields,
    ))
      handleCompletedResearch(threadId, completion)
    // The selected run has ended without a report. Load its details to get the final status.
    if (selectedId && unlisted.includes(selectedId) && !finishedRuns.has(selectedId))
      void selectAndLoadResearchRun(selectedId, lastStatus)
    emitAppEvent('quorvin:web-research-updated')
  }

  function handleCompletedResearch(threadId: number, completion: Fields) {
    const { id, content, created_at, status } = completion
    const operation = toTextOrEmpty(completion['operation_uuid']).trim()
    const report = toTextOrEmpty(content)
    if (!operation || !parseNumericId(id) || !report.trim() || finishedRuns.has(operation)) return
    finishedRuns.add(operation)
    threadIdsByRun.delete(operation)
    const { selectedId } = getState()
    const lastStatus = findResearchRun(getState(), operation) ?? undefined
    setState(({ active }) => ({ active: active.filter((run) => run.operation_uuid !== operation) }))
    if (selectedId === operation) {
      openResearchPanelIfRoom()
      void selectAndLoadResearchRun(operation, lastStatus)
    }
    const message: HistoryMessage = {
      id: Number(id),
      role: 'assistant',
      message: report,
      created_at: toTextOrEmpty(created_at),
      operation_uuid: operation,
      web_research_background_status: toTextOrEmpty(status) || 'partial',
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
        const queued = { operation_uuid: operation, thread_id: threadId, last_activity_at }
        setState({ active: [...active, readResearchRun(queued)], error: null })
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
      if (!isResearchUnfinished(operation)) threadIdsByRun.delete(operation)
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

/**
 * Returns the latest known state of a research run: from the list of active runs if it's running,
 * otherwise from its details.
 */
export function findResearchRun(
  { active, selectedRun }: ResearchState,
  operationId: string | null,
): DeepResearchStatus | null {
  const matchesOperationId = (run: DeepResearchStatus | null) => run?.operation_uuid === operationId
  return active.find(matchesOperationId) ?? (matchesOperationId(selectedRun) ? selectedRun : null)
}

const createResearchUpdater =
  (operation: string, changes: Fields) =>
  ({ active, selectedRun }: ResearchState): Partial<ResearchState> => {
    const applyChangesToMatchingRun = (run: DeepResearchStatus) =>
      run.operation_uuid === operation ? readResearchRun({ ...run, ...changes }) : run
    return {
      active: active.map(applyChangesToMatchingRun),
      selectedRun: selectedRun && applyChangesToMatchingRun(selectedRun),
    }
  }
