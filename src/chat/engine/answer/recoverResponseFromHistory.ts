import { pause } from '../../../lib/pause.ts'
import type { Conversation } from '../conversation.ts'
import { replaceReceivedAnswerWithStored } from '../sending/turnMessages.ts'
import { finishTurn } from '../sending/finishTurn.ts'
import type { Turn } from '../sending/turn.ts'
import { MAX_WORK_MS } from './isRecentQuestionUnanswered.ts'
import { findStoredAnswer, type StoredTurn } from './storedAnswer.ts'

/**
 * Delays before the attempts to find an interrupted answer. They increase, because the service may
 * need some time to finish the answer.
 */
const DELAYS_MS = [400, 800, 1600, 3200, 5000]

/**
 * Looks for an interrupted answer in the history, displays it, and ends the turn. Returns whether it
 * was found. Makes several attempts, and continues for as long as the service is working on the
 * answer.
 *
 * If `isAnswerLikely` is false, the service may never have received the message. The search then ends
 * as soon as the history has loaded without the message.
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
    attempt <= DELAYS_MS.length || (isServiceWorking && Date.now() < giveUpAt)

  for (let attempt = 1; canTryAgain(attempt); attempt++) {
    // Find out immediately whether the service has received the message, if that's uncertain.
    const shouldWait = isAnswerLikely || attempt > 1
    if (shouldWait) await pause(DELAYS_MS[attempt - 1] ?? DELAYS_MS.at(-1)!, turn.activeSignal)
    if (turn.isOver) return false

    const stored = await findStoredAnswer(threadId, turn).catch(() => null)
    if (turn.isOver) return false
    if (!stored) continue

    isServiceWorking = stored.runStatus === 'running'
    // Don't use the stored answer while the service is still working on it, because the history may
    // only contain its beginning.
    if (stored.answer && !isServiceWorking) {
      finishTurn(conversation, turn, 'recovered')
      replaceReceivedAnswerWithStored(conversation, turn, stored.answer)
      console.info('[MOBILE_RECOVERY] Recovered assistant response from history', {
        threadId,
        id: stored.answer.storedId,
        attempt,
      })
      return true
    }
    if (!stored.hasQuestion && !isAnswerLikely) return false
    recordMissingAnswer(conversation, turn, stored)
  }
  return false
}

/** Records what decides how the user can send the message again, if no answer is found. */
function recordMissingAnswer(
  { unconfirmedMessages }: Conversation,
  turn: Turn,
  { hasQuestion, runStatus }: StoredTurn,
): void {
  if (hasQuestion) unconfirmedMessages.markReceived([turn.requestId])
  turn.wasHistoryChecked = true
  turn.hasEndedWithoutAnswer = hasQuestion && runStatus === 'ended'
}
