import { pause } from '../../../lib/pause.ts'
import type { Conversation } from '../conversation.ts'
import { reloadHistory } from '../history/history.ts'
import type { Turn } from '../sending/turn.ts'
import { replaceReceivedAnswerWithStored } from '../sending/turnMessages.ts'
import { findStoredAnswer } from './findStoredAnswer.ts'
import { isRecentQuestionUnanswered } from './isRecentQuestionUnanswered.ts'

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
  const shownAnswer = messages.find(({ id }) => id === turn.answerId)
  if (!shownAnswer) return
  const isTextMissing = shownAnswer.content.trim() === ''
  const isIdMissing = !shownAnswer.storedId
  if (!isTextMissing && !isIdMissing) return

  // Give the service time to store the answer.
  await pause(500)
  if (isTextMissing) console.warn('[STREAM] Empty bubble detected — fetching stored response')
  try {
    const { answer } = await findStoredAnswer(threadId, turn)
    if (!answer) return
    if (isTextMissing) {
      replaceReceivedAnswerWithStored(conversation, turn, answer)
      console.info('[STREAM] Recovered response from DB')
    } else conversation.changeMessage(turn.answerId, () => ({ storedId: answer.storedId }))
  } catch (error) {
    console.error('[STREAM] Recovery fetch failed', error)
  }
}
