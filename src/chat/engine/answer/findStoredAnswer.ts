import { parseNumericId } from '../../../lib/read.ts'
import { fetchFileMetadataBatch } from '../history/fileMetadata.ts'
import {
  getFollowupRunStatuses,
  getMessageFileIds,
  readHistoryMessages,
  toChatMessage,
} from '../history/historyMessages.ts'
import type { ChatMessage, HistoryMessage } from '../records.ts'
import type { Turn } from '../sending/turn.ts'
import { sendRequest } from '../service.ts'

/** Looks up what the service has stored for a turn (a message and its answer). */
export async function findStoredAnswer(threadId: number, turn: Turn): Promise<StoredTurn> {
  const response = await sendRequest('/api/chat/history', {
    query: { thread_id: threadId },
    cache: 'no-store',
    timeoutMs: 10_000,
  })
  const { requestId } = turn
  const messages = readHistoryMessages(response['messages'])
  const stored = messages
    .map((found) => ({ ...found, message: (found.message ?? found.content ?? '').trim() }))
    .findLast((found) => isAnswerToTurn(turn, found))
  const files = await fetchFileMetadataBatch(getMessageFileIds(stored ? [stored] : []))
  return {
    hasQuestion: messages.some(({ client_request_id: id }) => id === requestId),
    runStatus: getFollowupRunStatuses(response).get(requestId),
    answer: stored ? toChatMessage(stored, 0, { threadId, files, feedback: {} }) : null,
  }
}

/** What the service has stored for a turn. */
export interface StoredTurn {
  hasQuestion: boolean
  /** Whether the service is still working on the answer. Undefined if that's unknown. */
  runStatus: 'running' | 'ended' | undefined
  answer: ChatMessage | null
}

function isAnswerToTurn({ requestId, meta }: Turn, message: HistoryMessage): boolean {
  const storedId = parseNumericId(meta?.db_message_id)
  const hasAnswerId = storedId !== null && parseNumericId(message.id) === storedId
  return (
    message.role === 'assistant' &&
    message.message !== '' &&
    (hasAnswerId || message.client_request_id === requestId)
  )
}
