import { isRateLimitError } from '../../../lib/http.ts'
import { pollUntilStopped } from '../../../lib/poll.ts'
import type { Conversation } from '../conversation.ts'
import { toArrayOrEmpty, type Fields } from '../../../lib/read.ts'
import { sendRequest } from '../service.ts'
import {
  isWaitingForHumanAnswer,
  hasAssistantDecidedToAnswer,
  revealAnswerBubble,
  showProgressStep,
} from './steps.ts'
import type { Turn } from '../sending/turn.ts'

/**
 * Polls for the progress steps of an answer. The returned function stops polling and requests the
 * last steps again.
 */
export function startProgressPolling(conversation: Conversation, turn: Turn): () => Promise<void> {
  let lastSequence = 0
  let everyMs = 400

  async function pollChatProgress(signal: AbortSignal) {
    // Don't poll before the message is sent, because the service has no progress to report until
    // then. The message may wait for its uploads for minutes.
    if (!turn.isSentToService) return
    const response = await sendRequest('/api/v2/chat/progress', {
      query: { progress_id: turn.progressId, after: lastSequence },
      signal,
      timeoutMs: 2000,
    }).catch((failure: unknown) => {
      // Poll less often when rate-limited, to leave the remaining requests to the user's actions.
      if (isRateLimitError(failure)) everyMs = 5000
      throw failure
    })
    for (const event of toArrayOrEmpty<Fields>(response['events'])) {
      applyProgressEvent(conversation, turn, event)
      rememberHighestSequence(event['sequence'])
    }
    rememberHighestSequence(response['latest_sequence'])
  }

  function rememberHighestSequence(sequence: unknown) {
    if (typeof sequence === 'number') lastSequence = Math.max(lastSequence, sequence)
  }

  const stopPolling = pollUntilStopped(pollChatProgress, {
    everyMs: () => everyMs,
    firstRun: 'later',
    whenHidden: 'run',
  })
  turn.activeSignal.addEventListener('abort', stopPolling)
  let finalPoll: Promise<void> | null = null
  return () => {
    stopPolling()
    finalPoll ??= turn.isOver
      ? Promise.resolve()
      : pollChatProgress(turn.activeSignal).catch(() => {})
    return finalPoll
  }
}

export function applyProgressEvent(conversation: Conversation, turn: Turn, event: Fields): void {
  if (turn.isOver) return
  if (hasAssistantDecidedToAnswer(event)) revealAnswerBubble(conversation, turn)
  else if (!isWaitingForHumanAnswer(conversation, turn))
    showProgressStep(conversation, turn, event, 60)
}
