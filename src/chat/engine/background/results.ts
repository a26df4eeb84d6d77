import type { BackgroundKind } from '../ports.ts'
import type { Conversation } from '../conversation.ts'
import {
  parseNumericId,
  isObjectWithFields,
  toArrayOrEmpty,
  toTextOrEmpty,
} from '../../../lib/read.ts'
import type { HistoryMessage } from '../records.ts'
import { sendRequest } from '../service.ts'
import type { UpdateCheck, CheckContext } from './pollForUpdates.ts'
import { appendReceivedMessages } from './appendReceivedMessages.ts'

/**
 * Kinds of background results that arrive as a message in the history. Research reports are loaded
 * separately.
 */
export type ResultKind = Exclude<BackgroundKind, 'research'>

interface AwaitedResult {
  kind: ResultKind
  threadId: number
  /**
   * ID of the last message that was already checked. Only later messages can contain the result.
   */
  lastMessageId: number
}

/** The parameter with which each kind of result is requested from the history. */
const POLL_PARAMETERS: Record<ResultKind, string> = {
  composition: 'source_composition_poll',
  media: 'media_generation_poll',
}

/**
 * The service adds some results to the conversation later, as a separate message: images, videos,
 * and answers composed from sources. Returns a tracker that checks whether they have arrived.
 */
export function createBackgroundResultTracker(conversation: Conversation) {
  /**
   * Results that haven't arrived yet, by operation ID. If an operation is tracked again as another
   * kind, only the last kind counts. Results for other conversations are only requested when the
   * user returns to those conversations.
   */
  const pendingResults = new Map<string, AwaitedResult>()

  async function loadPendingResults(kind: ResultKind, { threadId, signal, isFirst }: CheckContext) {
    const threadResults = [...pendingResults].filter(
      ([, result]) => result.kind === kind && result.threadId === threadId,
    )
    // Skip the first check, because the conversation's messages have just been loaded.
    if (isFirst || threadResults.length === 0) return
    const lastMessageId = Math.min(...threadResults.map(([, result]) => result.lastMessageId))
    const { messages } = await sendRequest('/api/chat/history', {
      query: { thread_id: threadId, [POLL_PARAMETERS[kind]]: 1, after_id: lastMessageId },
      timeoutMs: 10_000,
      signal,
    })
    if (signal.aborted) return
    const newMessages = toArrayOrEmpty<HistoryMessage>(messages).filter(isObjectWithFields)
    const newestId = newMessages.reduce(
      (last, { id }) => Math.max(last, parseNumericId(id) ?? 0),
      lastMessageId,
    )
    for (const [operationId, result] of threadResults) {
      result.lastMessageId = Math.max(result.lastMessageId, newestId)
      const message = newMessages.findLast((entry) => isFinishedResult(kind, operationId, entry))
      if (!message) continue
      pendingResults.delete(operationId)
      void appendReceivedMessages(conversation, threadId, [message])
      if (kind === 'media') conversation.ports.reloadFiles()
    }
  }

  return {
    track: (kind: ResultKind, operationId: string, threadId: number, lastMessageId: number) =>
      void pendingResults.set(operationId, { kind, threadId, lastMessageId }),
    stopTracking(kind: ResultKind, operationId: string) {
      if (pendingResults.get(operationId)?.kind === kind) pendingResults.delete(operationId)
    },
    checks: [
      (context) => loadPendingResults('composition', context),
      (context) => loadPendingResults('media', context),
    ] satisfies UpdateCheck[],
  }
}

const isFinishedResult = (kind: ResultKind, operationId: string, message: HistoryMessage) =>
  message.role === 'assistant' &&
  toTextOrEmpty(message.operation_uuid).trim() === operationId &&
  getOperationStatus(kind, message) !== 'queued' &&
  toTextOrEmpty(message.message).trim() !== ''

/** Returns undefined if the message doesn't belong to an operation of this kind. */
export function getOperationStatus(
  kind: BackgroundKind,
  message: HistoryMessage,
): string | undefined {
  if (kind === 'media') return message.media_generation_status
  if (kind === 'research') return message.web_research_background_status
  // The service only sets this status while a composition is queued, so a message without it is
  // completed.
  return message.source_archive_composition_status || 'completed'
}
