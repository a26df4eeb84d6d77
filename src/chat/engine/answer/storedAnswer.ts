import { pause } from '../../../lib/pause.ts'
import { finishTurn, replaceReceivedAnswerWithStored } from '../sending/bubbles.ts'
import type { Conversation } from '../conversation.ts'
import { fetchFileMetadataBatch } from '../history/fileMetadata.ts'
import { isRecentQuestionUnanswered, MAX_WORK_MS } from './isRecentQuestionUnanswered.ts'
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
 * Delays between attempts to find an interrupted answer in the conversation's history. They
 * increase, because the service may need some time to finish the answer.
 */
const RETRY_DELAYS_MS = [400, 800, 1600, 3200, 5000]

/**
 * Looks for an interrupted answer in the history and displays it. Returns whether it was found.
 * Retries several times, but if `isAnswerLikely` is false, gives up as soon as the loaded history
 * doesn't contain the user's message, because the service may never have received it.
 */
export async function recoverResponseFromHistory(
  conversation: Conversation,
  turn: Turn,
  isAnswerLikely: boolean,
): Promise<boolean> {
  const { threadId } = conversation.getState()
  if (!threadId) return false
  const giveUpAt = Date.now() + MAX_WORK_MS
  let isServiceWorking = false
  const canTryAgain = (attempt: number) =>
    attempt <= RETRY_DELAYS_MS.length || (isServiceWorking && Date.now() < giveUpAt)

  for (let attempt = 1; canTryAgain(attempt); attempt++) {
    const shouldCheckImmediately = attempt === 1 && !isAnswerLikely
    if (!shouldCheckImmediately)
      await pause(RETRY_DELAYS_MS[attempt - 1] ?? RETRY_DELAYS_MS.at(-1)!, turn.signal)
    if (turn.isOver) return false
    const found = await findStoredAnswer(threadId, turn).catch(() => null)
    if (turn.isOver) return false
    if (!found) continue

    isServiceWorking = found.state === 'running'
    // Don't use the stored answer while the service is still working on it, because the history may
    // only contain its beginning.
    if (found.answer && !isServiceWorking) {
      finishTurn(conversation, turn, 'recovered')
      replaceReceivedAnswerWithStored(conversation, turn, found.answer)
      console.info('[MOBILE_RECOVERY] Recovered assistant response from history', {
        threadId,
        id: found.answer.storedId,
        attempt,
      })
      return true
    }
    if (!found.hasQuestion && !isAnswerLikely) return false

    if (found.hasQuestion) conversation.unconfirmedMessages.markReceived([turn.requestId])
    // If no answer is found, these decide how the user can send the message again.
    turn.isMessageInHistory = found.hasQuestion
    turn.hasServiceFinished = found.state === 'ended'
  }
  return false
}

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
  if (
    turn.isAnsweredByPerson ||
    messages.some((message) => isRecentQuestionUnanswered(message, messages))
  ) {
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
async function findStoredAnswer(threadId: number, turn: Turn): Promise<StoredAnswerResult> {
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
    state: getFollowupRunStatuses(response).get(requestId),
    answer: stored ? toChatMessage(stored, 0, { threadId, files, feedback: {} }) : null,
  }
}

interface StoredAnswerResult {
  hasQuestion: boolean
  state: 'running' | 'ended' | undefined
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
