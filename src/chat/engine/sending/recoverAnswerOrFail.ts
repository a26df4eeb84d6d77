import { isSignedOutError, RequestError } from '../../../lib/http.ts'
import { isRequestOutcomeUnknown } from '../../../lib/retryIds.ts'
import { completeAnswerFromHistory } from '../answer/completeAnswerFromHistory.ts'
import { recoverResponseFromHistory } from '../answer/recoverResponseFromHistory.ts'
import type { Conversation } from '../conversation.ts'
import { findOpenThread } from '../findOpenThread.ts'
import { handleUnavailableConversation } from '../history/handleUnavailableConversation.ts'
import { GONE_MESSAGE_ID } from '../localMessage.ts'
import { isSharedThread } from '../threads/threads.ts'
import { isDuplicateMessageError } from './admissionError.ts'
import { handleAnswerFailure, IncompleteStreamError, isConversationGone } from './failure.ts'
import { finishTurn } from './finishTurn.ts'
import { returnUndeliveredToComposer } from './returnUndeliveredToComposer.ts'
import type { Turn } from './turn.ts'

/**
 * Ends a turn (a message and its answer) after an error: with the answer that the service has
 * stored, if there is one, or else with an error message.
 */
export async function recoverAnswerOrFail(
  conversation: Conversation,
  turn: Turn,
  error: unknown,
  wasPageHidden: boolean,
): Promise<void> {
  const { voice, goToSignIn } = conversation.ports
  if (isSignedOutError(error)) {
    voice.stop()
    handleAnswerFailure(conversation, turn, error)
    return goToSignIn?.()
  }
  if (isConversationGone(turn, error, wasConversationShared(conversation))) {
    voice.stop()
    finishTurn(conversation, turn, 'failed')
    conversation.removeTurn(turn.requestId)
    handleUnavailableConversation(conversation)
    return returnUndeliveredToComposer(conversation, null)
  }
  // The voice controls show "Connection interrupted…" until the answer is found or has failed.
  voice.disconnected()
  const answerChance = getAnswerChance(turn, error, wasPageHidden)
  if (answerChance) await recoverAnswer(conversation, turn, error, answerChance)
  // The turn is over if the answer was found or stopped, or if the user has left in the meantime.
  if (!turn.isOver) handleAnswerFailure(conversation, turn, error)
}

function wasConversationShared(conversation: Conversation): boolean {
  // If another request has already found that the conversation is gone, it's no longer in the list,
  // so it's unknown whether it was shared. Assume that it was.
  const isKnownToBeGone = conversation.getState().messages.some(({ id }) => id === GONE_MESSAGE_ID)
  return isKnownToBeGone || isSharedThread(findOpenThread(conversation))
}

type AnswerChance = 'likely' | 'possible'

/**
 * Returns how likely it is that the service has received the message and answers it, or null if that
 * is impossible.
 */
function getAnswerChance(turn: Turn, error: unknown, wasPageHidden: boolean): AnswerChance | null {
  if (!turn.isSentToService) return null
  if (isDuplicateMessageError(error) || error instanceof IncompleteStreamError) return 'likely'
  // Phones close the connections of hidden pages, even if the service is still answering.
  const hasServiceRefused = error instanceof RequestError && error.kind === 'http'
  if (wasPageHidden && !hasServiceRefused) return 'likely'
  return isRequestOutcomeUnknown(error) ? 'possible' : null
}

/**
 * Loads the answer from the history and ends the turn, unless the history doesn't contain it. If the
 * answer is likely, keeps looking for longer.
 */
async function recoverAnswer(
  conversation: Conversation,
  turn: Turn,
  error: unknown,
  answerChance: AnswerChance,
): Promise<void> {
  const { voice, followups } = conversation.ports
  // The answer may have been stopped in another tab or on another device.
  const runStatus = await followups.getRunStatus(turn.requestId)
  if (turn.isOver) return
  if (runStatus === 'stopped') return showStoppedAnswer(conversation, turn)
  console.warn('[STREAM_RECOVERY] Stream ended before confirmed completion, attempting recovery', {
    threadId: conversation.getState().threadId,
    error: String(error).slice(0, 200),
  })
  const isRecovered = await recoverResponseFromHistory(
    conversation,
    turn,
    answerChance === 'likely',
  )
  // Recovered answers aren't read aloud. Tell users who are waiting for speech.
  if (isRecovered) voice.fail(RECOVERED)
  else if (!turn.isOver)
    console.warn('[STREAM_RECOVERY] Recovery failed, falling through to error message')
}

const RECOVERED =
  'Your response was recovered in chat. Continue in text, then use Read Aloud to hear it.'

/** Ends the turn, and displays the part of the answer that was stored before it was stopped. */
async function showStoppedAnswer(conversation: Conversation, turn: Turn): Promise<void> {
  turn.isReceivedByService = true
  conversation.ports.voice.stop()
  finishTurn(conversation, turn, 'stopped')
  await completeAnswerFromHistory(conversation, turn)
}
