import { createStore } from 'zustand/vanilla'
import { alertAfterTyping } from '../../../kit/page/ask.ts'
import { announce } from '../../../lib/events.ts'
import { createClient } from '../../../lib/http.ts'
import { createLatest } from '../../../lib/latest.ts'
import { messageOf } from '../../../lib/messageOf.ts'
import { createOnce } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import type { ResearchState, ResearchStore } from '../contract.ts'
import type { Conversation } from '../conversation.ts'
import { idOf, isFields, listOf, textOf, type Fields } from '../../../lib/read.ts'
import type { DeepResearchStatus, HistoryMessage } from '../records.ts'
import type { NewsCheck } from './pollForNews.ts'
import { receiveMessages } from './receiveMessages.ts'
import { isFinished, readResearch } from './researchStatus.ts'

const NOTHING: ResearchState = {
  active: [],
  selected: null,
  record: null,
  cancelling: [],
  isSavingPdf: false,
  error: null,
}

const request = createClient({ errors: ['error'], fallback: '', xhr: true })
const once = createOnce(request)

const NOT_CANCELLED = 'Deep Research could not be cancelled.'
const NOT_SAVED = 'The research PDF could not be saved.'

export type Research = ReturnType<typeof createResearch>

/** Deep research: all runs, the one displayed in the panel, and the user's actions. */
export function createResearch(conversation: Conversation) {
  const { ports } = conversation
  const { getState, setState, subscribe } = createStore<ResearchState>(() => NOTHING)
  /**
   * Conversation IDs of runs that may still be running, by operation ID. Includes other
   * conversations.
   */
  const known = new Map<string, number>()
  /** Finished runs of this visit. The service reports them repeatedly, but each is handled once. */
  const ended = new Set<string>()
  const details = createLatest()

  conversation.subscribe((state, before) => {
    if (state.visit === before.visit) return
    details.invalidate()
    ended.clear()
    setState(NOTHING)
  })

  const isUnderWay = (operation: string) => {
    const shown = recordOf(getState(), operation)
    return shown !== null && !isFinished(shown)
  }
  const select = (selected: string, record: DeepResearchStatus | null) => {
    details.invalidate()
    setState({ selected, record })
  }
  const open = () => conversation.setState({ sidePanel: 'deep_research' })
  /** Panels that open automatically must not cover the text field, where the user may be typing. */
  const openBeside = () => {
    if (!ports.isNarrow()) open()
  }

  async function load(operation: string, last: DeepResearchStatus | undefined) {
    select(operation, last ?? recordOf(getState(), operation))
    setState({ error: null })
    const isNewest = details.start()
    try {
      const { research } = await request(path`/api/web-research/background/${operation}`, {
        fallback: 'Deep Research details are unavailable.',
      })
      if (!isNewest() || !isFields(research)) return
      const record = readResearch(research)
      setState({ record })
      // The service's list may not contain the run yet, so keep checking for it.
      if (record.thread_id && !isFinished(record)) known.set(operation, record.thread_id)
    } catch (error) {
      if (isNewest()) setState({ error: messageOf(error) })
    }
  }

  /**
   * Returns an error handler that displays the error in the panel, or as an alert if the user has
   * closed the panel.
   */
  const failing = (sentence: string) => {
    const isSameVisit = conversation.captureVisit()
    const isInView = () => isSameVisit() && conversation.getState().sidePanel === 'deep_research'
    return (error: unknown) =>
      isInView() ? setState({ error: messageOf(error) }) : alertAfterTyping(sentence)
  }

  const store: ResearchStore = {
    getState,
    subscribe,

    async selectResearchOperation(operation, record) {
      if (!operation) return
      open()
      await load(operation, record)
    },

    async cancelResearch(operation, summarize) {
      if (getState().cancelling.includes(operation)) return
      const fail = failing(NOT_CANCELLED)
      setState(({ cancelling }) => ({ cancelling: [...cancelling, operation], error: null }))
      try {
        const answer = await request(path`/api/web-research/background/${operation}/cancel`, {
          method: 'POST',
          json: { summarize },
          fallback: NOT_CANCELLED,
        })
        const news = isFields(answer['research']) ? answer['research'] : {}
        const status = textOf(news['status']) || 'cancelling'
        // The run may have ended before this response arrived.
        if (isUnderWay(operation))
          setState(changed(operation, { ...news, status, cancel_requested: true }))
        announce('quorvin:web-research-updated')
      } catch (error) {
        fail(error)
      } finally {
        setState(({ cancelling }) => ({ cancelling: cancelling.filter((id) => id !== operation) }))
      }
    },

    async saveResearchPdf(operation) {
      if (getState().isSavingPdf) return
      const isCurrent = conversation.captureVisit()
      const fail = failing(NOT_SAVED)
      setState({ isSavingPdf: true, error: null })
      try {
        const { file } = await once.add(path`/api/web-research/background/${operation}/save-pdf`, {
          fallback: NOT_SAVED,
          accept: ({ file }) => isFields(file),
        })
        // Ignore details that were requested before and don't include the PDF.
        if (getState().selected === operation) details.invalidate()
        setState(changed(operation, { saved_pdf: file }))
        ports.reloadFiles()
      } catch (error) {
        fail(error)
      } finally {
        if (isCurrent()) setState({ isSavingPdf: false })
      }
    },
  }

  /** Applies the service's list of runs to the open conversation. */
  function apply(threadId: number, answer: Fields, expected: readonly string[]) {
    const runs = listOf<unknown>(answer['active'])
      .filter(isFields)
      .map(readResearch)
      .filter(({ operation_uuid, thread_id }) => operation_uuid && thread_id)
    const isListed = (operation: string) => runs.some((run) => run.operation_uuid === operation)
    for (const run of runs) known.set(run.operation_uuid, run.thread_id)
    const unlisted = expected.filter(
      (operation) => known.get(operation) === threadId && !isListed(operation),
    )
    for (const operation of unlisted) known.delete(operation)

    // A run that was queued after the request isn't included in the response.
    const isNew = (run: DeepResearchStatus) =>
      known.has(run.operation_uuid) && !isListed(run.operation_uuid)
    const here = runs.filter(({ thread_id }) => thread_id === threadId)
    const { selected } = getState()
    const last = recordOf(getState(), selected) ?? undefined
    setState(({ active }) => ({ active: [...here, ...active.filter(isNew)] }))
    if (here[0] && !selected) {
      select(here[0].operation_uuid, here[0])
      openBeside()
    }
    for (const completion of listOf<unknown>(answer['completions']).filter(isFields))
      complete(threadId, completion)
    // The selected run has ended without a report. Load its details to get the final status.
    if (selected && unlisted.includes(selected) && !ended.has(selected)) void load(selected, last)
    announce('quorvin:web-research-updated')
  }

  function complete(threadId: number, completion: Fields) {
    const { id, content, created_at, status } = completion
    const operation = textOf(completion['operation_uuid']).trim()
    const report = textOf(content)
    if (!operation || !idOf(id) || !report.trim() || ended.has(operation)) return
    ended.add(operation)
    known.delete(operation)
    const { selected } = getState()
    const last = recordOf(getState(), operation) ?? undefined
    setState(({ active }) => ({ active: active.filter((run) => run.operation_uuid !== operation) }))
    if (selected === operation) {
      openBeside()
      void load(operation, last)
    }
    const message: HistoryMessage = {
      id: Number(id),
      role: 'assistant',
      message: report,
      created_at: textOf(created_at),
      operation_uuid: operation,
      web_research_background_status: textOf(status) || 'partial',
    }
    void receiveMessages(conversation, threadId, [message])
  }

  return {
    store,

    track(operation: string, threadId: number) {
      known.set(operation, threadId)
      const { active } = getState()
      const isShown = active.some((run) => run.operation_uuid === operation)
      if (threadId === conversation.getState().threadId && !isShown) {
        const last_activity_at = new Date().toISOString()
        const queued = { operation_uuid: operation, thread_id: threadId, last_activity_at }
        setState({ active: [...active, readResearch(queued)], error: null })
        select(operation, null)
        openBeside()
      }
      announce('quorvin:web-research-updated')
    },

    /**
     * Called when the history contains the report. A run that is displayed as running is kept, so
     * that the next check loads its final status.
     */
    forget(operation: string) {
      if (!isUnderWay(operation)) known.delete(operation)
    },

    /** Requests the list once per visit, and after that only while a run is pending. */
    check: (async ({ threadId, signal, isFirst }) => {
      const expected = [...known.keys()]
      if (!isFirst && !expected.some((operation) => known.get(operation) === threadId)) return
      const answer = await request('/api/web-research/background', {
        query: { thread_id: threadId, after_message_id: 0 },
        timeoutMs: 10_000,
        signal,
      })
      if (!signal.aborted) apply(threadId, answer, expected)
    }) satisfies NewsCheck,
  }
}

/**
 * Returns the latest known state of a run: from the list if it's running, otherwise from the
 * details.
 */
export function recordOf(
  { active, record }: ResearchState,
  operation: string | null,
): DeepResearchStatus | null {
  const isWanted = (run: DeepResearchStatus | null) => run?.operation_uuid === operation
  return active.find(isWanted) ?? (isWanted(record) ? record : null)
}

const changed =
  (operation: string, news: Fields) =>
  ({ active, record }: ResearchState): Partial<ResearchState> => {
    const change = (run: DeepResearchStatus) =>
      run.operation_uuid === operation ? readResearch({ ...run, ...news }) : run
    return { active: active.map(change), record: record && change(record) }
  }
