import type { Conversation } from '../conversation.ts'
import { refreshUnconfirmedMessages } from '../history/history.ts'
import { isSharedThread } from '../threads/threads.ts'
import { getAnswerFailureText, needsNewRequestId, isConversationGone } from './failure.ts'
import type { ChatThread } from '../records.ts'
import type { Turn } from './turn.ts'

/**
 * Records whether a message was delivered, even if the user no longer waits for its answer. A
 * failure is displayed as soon as its conversation is open again.
 */
export async function trackMessageDelivery(
  conversation: Conversation,
  turn: Turn,
  delivery: Promise<unknown>,
): Promise<void> {
  const { unconfirmedMessages } = conversation
  const failure = await delivery.then(
    () => null,
    (cause: unknown) => ({ cause }),
  )
  if (!unconfirmedMessages.endAttempt(turn)) return
  const hasUserLeft = () => turn.outcome === 'left' || turn.outcome === 'superseded'
  if (failure && (!turn.isOver || hasUserLeft()))
    unconfirmedMessages.markFailed(
      turn.requestId,
      getAnswerFailureText(failure.cause),
      needsNewRequestId(turn, failure.cause),
    )
  // Wait until the turn has ended before reporting a failure, because the answer may still be found
  // in the history.
  if (failure && !turn.isOver) await waitForTurnEnd(turn)
  if (hasUserLeft()) await showDeliveryAfterReturn(conversation, turn, failure)
}

/**
 * Called if the user has left the conversation or sent another message before the answer was
 * complete. If the conversation is open, displays whether the message was delivered.
 */
async function showDeliveryAfterReturn(
  conversation: Conversation,
  turn: Turn,
  failure: { cause: unknown } | null,
): Promise<void> {
  const { unconfirmedMessages, threads, getState } = conversation
  const isTurnThread = ({ id }: ChatThread) =>
    id === unconfirmedMessages.find(turn.requestId)?.threadId
  const thread = threads.getState().threads.find(isTurnThread)
  if (failure && isConversationGone(turn, failure.cause, !thread || isSharedThread(thread)))
    unconfirmedMessages.moveToNextNewThread([turn.requestId])

  // Read the ID again, because the message may have moved to the next new conversation.
  const threadId = unconfirmedMessages.find(turn.requestId)?.threadId
  if (threadId === undefined || threadId !== getState().threadId) return
  if (threadId === null) {
    if (getState().messages.length === 0) conversation.returnUndeliveredToComposer(null)
    return
  }
  await refreshUnconfirmedMessages(conversation, threadId)
}

const waitForTurnEnd = ({ signal }: Turn) =>
  new Promise((done) => signal.addEventListener('abort', done, { once: true }))
