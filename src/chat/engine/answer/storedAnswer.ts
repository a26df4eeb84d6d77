import { pause } from '../../../lib/pause.ts'
import { finishTurn, showStoredAnswer } from '../sending/bubbles.ts'
import type { Conversation } from '../conversation.ts'
import { fetchFileMetadataBatch } from '../history/fileMetadata.ts'
import { reloadHistory } from '../history/history.ts'
import { filesIn, readHistory, toChatMessage } from '../history/historyMessages.ts'
import { idOf } from '../../../lib/read.ts'
import type { ChatMessage, HistoryMessage } from '../records.ts'
import { service } from '../service.ts'
import type { Turn } from '../sending/turn.ts'

/** The service finishes its work without a listener: each look waits longer for that. */
const WAITS_MS = [400, 800, 1600, 3200, 5000]

/** Looks for an answer that broke off among the stored messages; true once it stands in its place. */
export async function recoverResponseFromHistory(
  conversation: Conversation,
  turn: Turn,
): Promise<boolean> {
  const { threadId } = conversation.getState()
  if (!threadId) return false
  for (const [index, wait] of WAITS_MS.entries()) {
    await pause(wait, turn.signal)
    const answer = turn.isOver ? null : await findAnswer(threadId, turn).catch(() => null)
    if (turn.isOver) return false
    if (!answer) continue
    finishTurn(conversation, turn, 'recovered')
    showStoredAnswer(conversation, turn, answer)
    console.info('[MOBILE_RECOVERY] Recovered assistant response from history', {
      threadId,
      id: answer.storedId,
      attempt: index + 1,
    })
    return true
  }
  return false
}

/**
 * Reads what the end of an answer left open: what people have said, a text that didn't come, or the
 * id under which the answer is stored.
 */
export async function completeFromHistory(conversation: Conversation, turn: Turn): Promise<void> {
  const { threadId, messages } = conversation.getState()
  if (!threadId) return
  if (turn.isAnsweredByPerson) {
    await reloadHistory(conversation, threadId).catch(() => {})
    return
  }
  const shown = messages.find(({ id }) => id === turn.answerId)
  const hasText = shown?.content.trim() !== ''
  if (!shown || (hasText && shown.storedId)) return
  await pause(500)
  if (!hasText) console.warn('[STREAM] Empty bubble detected — fetching stored response')
  try {
    const answer = await findAnswer(threadId, turn)
    if (!answer) return
    if (hasText) return conversation.change(turn.answerId, () => ({ storedId: answer.storedId }))
    showStoredAnswer(conversation, turn, answer)
    console.info('[STREAM] Recovered response from DB')
  } catch (error) {
    console.error('[STREAM] Recovery fetch failed', error)
  }
}

async function findAnswer(threadId: number, turn: Turn): Promise<ChatMessage | null> {
  const { messages } = await service('/api/chat/history', {
    query: { thread_id: threadId },
    cache: 'no-store',
    timeoutMs: 10_000,
  })
  const stored = readHistory(messages)
    .map((found) => ({ ...found, message: (found.message ?? found.content ?? '').trim() }))
    .findLast((found) => isAnswerTo(turn, found))
  if (!stored) return null
  const files = await fetchFileMetadataBatch(filesIn([stored]))
  return toChatMessage(stored, 0, { threadId, files, feedback: {} })
}

function isAnswerTo({ requestId, meta }: Turn, message: HistoryMessage): boolean {
  const storedId = idOf(meta?.db_message_id)
  const isNamed = storedId !== null && idOf(message.id) === storedId
  return (
    message.role === 'assistant' &&
    message.message !== '' &&
    (isNamed || message.client_request_id === requestId)
  )
}
