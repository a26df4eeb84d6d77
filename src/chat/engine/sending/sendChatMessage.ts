import { isSignedOutError, RequestError } from '../../../lib/http.ts'
import { validateAndStartTurn } from './admission.ts'
import type { AnswerContext } from '../answer/answerEvents.ts'
import { finishTurn } from './bubbles.ts'
import type { SendInput, Sending } from '../contract.ts'
import type { Conversation } from '../conversation.ts'
import {
  handleAnswerFailure,
  isDuplicateMessageError,
  IncompleteStreamError,
  isConversationGone,
} from './failure.ts'
import { trackMessageDelivery } from './trackMessageDelivery.ts'
import { postTurnMessage } from './postTurnMessage.ts'
import { startProgressPolling } from '../answer/progress.ts'
import { createStreamPacer } from '../answer/createStreamPacer.ts'
import { completeAnswerFromHistory, recoverResponseFromHistory } from '../answer/storedAnswer.ts'
import { receiveAnswerStream } from '../answer/receiveAnswerStream.ts'
import { receiveJsonAnswer } from '../answer/receiveJsonAnswer.ts'
import { handleUnavailableConversation } from '../history/handleUnavailableConversation.ts'
import { GONE_MESSAGE_ID } from '../localMessage.ts'
import { reloadThreadTitle } from '../history/title.ts'
import { findOpenThread } from '../findOpenThread.ts'
import { isSharedThread } from '../threads/threads.ts'
import { isRequestOutcomeUnknown } from '../../../lib/retryIds.ts'
import { Turn } from './turn.ts'

/** Sends a message and adds its answer to the list. */
export function sendChatMessage(conversation: Conversation, input: SendInput): Sending {
  const startedTurn = validateAndStartTurn(conversation, input)
  return {
    accepted: startedTurn.then((turn) => (turn instanceof Turn ? true : turn)),
    done: startedTurn.then((turn) =>
      turn instanceof Turn ? sendMessageAndHandleAnswer(conversation, turn) : false,
    ),
  }
}

/** Returns false if the message was refused or its answer has failed. */
async function sendMessageAndHandleAnswer(
  conversation: Conversation,
  turn: Turn,
): Promise<boolean> {
  const { voice } = conversation.ports
  const shouldReadAloud = () => !turn.isOver && voice.isOn()
  const context = { conversation, turn, pacer: createStreamPacer(voice.feed, shouldReadAloud) }
  const finishProgress = startProgressPolling(conversation, turn)
  const wasPageHidden = trackPageHiding(turn)
  try {
    await postMessageAndReceiveAnswer(context, finishProgress)
  } catch (error) {
    // If the turn is over, this isn't a failure: the user has stopped the answer, for example.
    if (!turn.isOver) await recoverAnswerOrFail(conversation, turn, error, wasPageHidden())
  }
  if (turn.input.files?.length) conversation.ports.reloadFiles()
  if (turn.outcome === 'answered') void completeAnswerFromHistory(conversation, turn)
  if (turn.outcome === 'answered' || turn.outcome === 'recovered')
    await reloadThreadTitle(conversation)
  return turn.outcome !== 'refused' && turn.outcome !== 'failed'
}

/** Rejects as soon as the turn ends early, for example because the user clicks "Stop". */
async function postMessageAndReceiveAnswer(
  context: AnswerContext,
  finishProgress: () => Promise<void>,
): Promise<void> {
  const { conversation, turn } = context
  const delivery = postTurnMessage(conversation, turn)
  void trackMessageDelivery(conversation, turn, delivery)
  const response = await turn.waitWhileActive(delivery)
  const isJson = response.headers.get('content-type')?.includes('application/json')
  await (isJson ? receiveJsonAnswer(context, response) : receiveAnswerStream(context, response))
  await turn.waitWhileActive(finishProgress())
  await turn.waitWhileActive(turn.answer.waitUntilAllShown())
  finishTurn(conversation, turn, 'answered')
}

/**
 * Ends the turn after an error: with an answer that the service has stored, if there is one, or else
 * with an error message.
 */
async function recoverAnswerOrFail(
  conversation: Conversation,
  turn: Turn,
  error: unknown,
  wasPageHidden: boolean,
): Promise<void> {
  const { voice, goToSignIn } = conversation.ports
  if (isSignedOutError(error)) {
    voice.stop()
    handleAnswerFailure(conversation, turn, error)
    return goToSignIn()
  }
  if (isConversationGone(turn, error, isThreadGoneOrShared(conversation))) {
    voice.stop()
    finishTurn(conversation, turn, 'refused')
    conversation.removeTurn(turn.requestId)
    handleUnavailableConversation(conversation)
    return conversation.returnToComposer(null)
  }
  // The voice controls show "Connection interrupted…" until the answer is found or has failed.
  voice.disconnected()
  const isAnswerExpected = isAnswerExpectedAfter(error, wasPageHidden)
  if (turn.isPosted && (isAnswerExpected || isRequestOutcomeUnknown(error))) {
    await recoverInterruptedAnswer(conversation, turn, error, isAnswerExpected)
    if (turn.isOver) return
    console.warn('[STREAM_RECOVERY] Recovery failed, falling through to error message')
  }
  handleAnswerFailure(conversation, turn, error)
}

/**
 * A deleted conversation is no longer in the list, so `isSharedThread` doesn't recognize it.
 * Therefore, also checks for the message that says that the conversation is gone.
 */
const isThreadGoneOrShared = (conversation: Conversation) =>
  conversation.getState().messages.some(({ id }) => id === GONE_MESSAGE_ID) ||
  isSharedThread(findOpenThread(conversation))

/** Whether the service has probably received the message, so that an answer can be expected. */
function isAnswerExpectedAfter(error: unknown, wasPageHidden: boolean): boolean {
  const isRefused = error instanceof RequestError && error.kind === 'http'
  return (
    isDuplicateMessageError(error) ||
    error instanceof IncompleteStreamError ||
    // Phones close the connections of hidden pages.
    (wasPageHidden && !isRefused)
  )
}

/**
 * Loads the answer from the history after its connection was lost. If that works, the turn is over.
 */
async function recoverInterruptedAnswer(
  conversation: Conversation,
  turn: Turn,
  error: unknown,
  isAnswerExpected: boolean,
): Promise<void> {
  const { voice, followups } = conversation.ports
  // If the answer was stopped in another tab or on another device, there is nothing to recover.
  const isStopped = (await followups.getRunStatus(turn.requestId)) === 'stopped'
  if (turn.isOver) return
  if (isStopped) {
    turn.isReceived = true
    voice.stop()
    finishTurn(conversation, turn, 'stopped')
    await completeAnswerFromHistory(conversation, turn)
    return
  }
  const { threadId } = conversation.getState()
  console.warn('[STREAM_RECOVERY] Stream ended before confirmed completion, attempting recovery', {
    threadId,
    error: String(error).slice(0, 200),
  })
  const isRecovered = await recoverResponseFromHistory(conversation, turn, isAnswerExpected)
  if (isRecovered) voice.fail(RECOVERED)
}

const RECOVERED =
  'Your response was recovered in chat. Continue in text, then use Read Aloud to hear it.'

/**
 * Tracks whether the page is hidden during the turn, because phones then close its connections.
 * Hidden pages also get no animation frames, so waiting text is displayed at once.
 */
function trackPageHiding(turn: Turn): () => boolean {
  let wasHidden = false
  const handleVisibilityChange = () => {
    if (!document.hidden) return
    wasHidden = true
    turn.answer.showAll()
  }
  globalThis.document?.addEventListener('visibilitychange', handleVisibilityChange, {
    signal: turn.signal,
  })
  return () => wasHidden
}
