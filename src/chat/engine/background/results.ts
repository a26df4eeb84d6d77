import type { BackgroundKind } from '../ports.ts'
import type { Conversation } from '../conversation.ts'
import { idOf, isFields, listOf, textOf } from '../../../lib/read.ts'
import type { HistoryMessage } from '../records.ts'
import { service } from '../service.ts'
import type { NewsCheck, CheckContext } from './pollForNews.ts'
import { receiveMessages } from './receiveMessages.ts'

/** Results that arrive as a message in the history. */
export type ResultKind = Exclude<BackgroundKind, 'research'>

interface AwaitedResult {
  kind: ResultKind
  threadId: number
  /** ID of the last message that was checked. */
  after: number
}

/** For each kind, the query parameter to request it and the message field with its status. */
const KINDS = {
  composition: { flag: 'source_composition_poll', status: 'source_archive_composition_status' },
  media: { flag: 'media_generation_poll', status: 'media_generation_status' },
} as const satisfies Record<ResultKind, { flag: string; status: keyof HistoryMessage }>

/**
 * Background results that follow a queued answer as a separate message: images, videos, and answers
 * composed from sources.
 */
export function createResults(conversation: Conversation) {
  /** By operation ID. Results of other conversations wait until the user returns to them. */
  const awaited = new Map<string, AwaitedResult>()

  async function checkFor(kind: ResultKind, { threadId, signal, isFirst }: CheckContext) {
    const here = [...awaited].filter(
      ([, result]) => result.kind === kind && result.threadId === threadId,
    )
    if (isFirst || here.length === 0) return
    const after = Math.min(...here.map(([, result]) => result.after))
    const { messages } = await service('/api/chat/history', {
      query: { thread_id: threadId, [KINDS[kind].flag]: 1, after_id: after },
      timeoutMs: 10_000,
      signal,
    })
    if (signal.aborted) return
    const found = listOf<HistoryMessage>(messages).filter(isFields)
    const newest = found.reduce((last, { id }) => Math.max(last, idOf(id) ?? 0), after)
    for (const [operation, result] of here) {
      result.after = Math.max(result.after, newest)
      const message = found.findLast((entry) => isResult(kind, operation, entry))
      if (!message) continue
      awaited.delete(operation)
      void receiveMessages(conversation, threadId, [message])
      if (kind === 'media') conversation.ports.reloadFiles()
    }
  }

  return {
    track: (kind: ResultKind, operation: string, threadId: number, after: number) =>
      void awaited.set(operation, { kind, threadId, after }),
    forget(kind: ResultKind, operation: string) {
      if (awaited.get(operation)?.kind === kind) awaited.delete(operation)
    },
    checks: [
      (context) => checkFor('composition', context),
      (context) => checkFor('media', context),
    ] satisfies NewsCheck[],
  }
}

const isResult = (kind: ResultKind, operation: string, message: HistoryMessage) =>
  message.role === 'assistant' &&
  textOf(message.operation_uuid).trim() === operation &&
  message[KINDS[kind].status] !== 'queued' &&
  textOf(message.message).trim() !== ''
