import { pause } from '../../../lib/pause.ts'
import { replaceReceivedAnswerWithStored } from '../sending/turnMessages.ts'
import type { Conversation } from '../conversation.ts'
import { fetchFileMetadataBatch } from '../history/fileMetadata.ts'
import { isRecentQuestionUnanswered } from './isRecentQuestionUnanswered.ts'
import { reloadHistory } from '../history/history.ts'
import {
  getMessageFileIds,
  readHistoryMessages,
  getFollowupRunStatuses,
  toChatMessage,
} from '../history/historyMessages.ts'
import { parseNumericId } from '../../../lib/read.ts'
import type { ChatMessage, HistoryMessage } from '../records.ts'
import { sendRequest } from '../service.ts'
import type { Turn } from '../sending/turn.ts'

/**
 * Loads what is missing after an answer: messages from people, text that didn't arrive, the ID of
 * the stored answer, or an earlier answer that arrived while the page was closed.
 */
export async function completeAnswerFromHistory(
  conversation: Conversation,
  turn: Turn,
): Promise<void> {
  const { threadId, messages } = conversation.getState()
  if (!threadId) return
  const mayMissMessages =
    turn.isAnsweredByPerson ||
    messages.some((message) => isRecentQuestionUnanswered(message, messages))
  if (mayMissMessages) {
    await reloadHistory(conversation, threadId).catch(() => {})
    return
  }
  const shownMessage = messages.find(({ id }) => id === turn.answerId)
  const hasText = shownMessage?.content.trim() !== ''
  if (!shownMessage || (hasText && shownMessage.storedId)) return
  await pause(500)
  if (!hasText) console.warn('[STREAM] Empty bubble detected — fetching stored response')
  try {
    const { answer } = await findStoredAnswer(threadId, turn)
    if (!answer) return
    if (hasText)
      return conversation.changeMessage(turn.answerId, () => ({ storedId: answer.storedId }))
    replaceReceivedAnswerWithStored(conversation, turn, answer)
    console.info('[STREAM] Recovered response from DB')
  } catch (error) {
    console.error('[STREAM] Recovery fetch failed', error)
  }
}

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
