import { pause } from '../../../lib/pause.ts'
import type { Conversation } from '../conversation.ts'
import { finishTurn } from '../sending/finishTurn.ts'
import type { Turn } from '../sending/turn.ts'
import { replaceReceivedAnswerWithStored } from '../sending/turnMessages.ts'
import { findStoredAnswer, type StoredTurn } from './findStoredAnswer.ts'
import { MAX_WORK_MS } from './isRecentQuestionUnanswered.ts'

/**
 * Delays before the attempts to find an interrupted answer. They increase, because the service may
 * need some time to finish the answer. While it's still working on the answer, more attempts follow,
 * each after the last delay.
 */
const DELAYS_MS = [400, 800, 1600, 3200, 5000]

/**
 * Looks for an interrupted answer in the history, displays it, and ends the turn. Returns whether it
 * was found.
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

  for (let attempt = 1; ; attempt++) {
    // Find out immediately whether the service has received the message, if that's uncertain.
    const shouldWait = isAnswerLikely || attempt > 1
    if (shouldWait) await pause(DELAYS_MS[attempt - 1] ?? DELAYS_MS.at(-1)!, turn.activeSignal)
    if (turn.isOver) return false

    const stored = await findStoredAnswer(threadId, turn).catch(() => null)
    if (turn.isOver) return false
    if (stored) {
      isServiceWorking = stored.runStatus === 'running'
      // While the service is working on the answer, the history may only contain its beginning.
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
      const wasNeverReceived = !stored.hasQuestion && !isAnswerLikely
      if (wasNeverReceived) return false
      recordMissingAnswer(conversation, turn, stored)
    }

    const hasAttemptsLeft = attempt < DELAYS_MS.length
    const shouldWaitForService = isServiceWorking && Date.now() < giveUpAt
    if (!hasAttemptsLeft && !shouldWaitForService) return false
  }
}

/** Records what decides how the user can send the message again, if no answer is found. */
function recordMissingAnswer(
  { unconfirmedMessages }: Conversation,
  turn: Turn,
  { hasQuestion, runStatus }: StoredTurn,
): void {
  if (hasQuestion) unconfirmedMessages.markReceived([turn.requestId])
  const hasEndedWithoutAnswer = hasQuestion && runStatus === 'ended'
  turn.missingAnswerStatus = hasEndedWithoutAnswer ? 'failed' : 'pending'
}
