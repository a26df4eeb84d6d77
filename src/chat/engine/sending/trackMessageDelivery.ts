import type { Conversation } from '../conversation.ts'
import { refreshUnconfirmedMessages } from '../history/refreshUnconfirmedMessages.ts'
import { isSharedThread } from '../threads/threads.ts'
import { getMessageFailure, isConversationGone } from './failure.ts'
import { returnUndeliveredToComposer } from './returnUndeliveredToComposer.ts'
import { hasUserMovedOn, type Turn } from './turn.ts'

/**
 * Records whether a message was delivered. While the user is waiting for the answer, the turn
 * displays the result itself. This function only displays it if the user has left the conversation or
 * sent another message in the meantime.
 */
export async function trackMessageDelivery(
  conversation: Conversation,
  turn: Turn,
  delivery: Promise<unknown>,
): Promise<void> {
  let failure: { cause: unknown } | null = null
  try {
    await delivery
  } catch (cause) {
    failure = { cause }
  }
  const isNewestAttempt = conversation.unconfirmedMessages.endAttempt(turn)
  // If the user has sent the same message again, that attempt decides whether it was delivered.
  if (!isNewestAttempt) return
  if (failure) await recordFailure(conversation, turn, failure.cause)
  if (hasUserMovedOn(turn.outcome)) await showResultIfThreadIsOpen(conversation, turn.requestId)
}

/** Records why a message wasn't delivered. Resolves when the turn is over. */
async function recordFailure(
  conversation: Conversation,
  turn: Turn,
  cause: unknown,
): Promise<void> {
  const { unconfirmedMessages } = conversation
  // For example, the user has stopped the message. The end of the turn has already recorded that.
  const isAlreadyRecorded = turn.isOver && !hasUserMovedOn(turn.outcome)
  if (isAlreadyRecorded) return
  unconfirmedMessages.markFailed(turn.requestId, getMessageFailure(turn, cause))
  // The user may leave while the turn is still looking for the answer in the history.
  if (!turn.isOver) await waitForTurnEnd(turn)
  if (hasUserMovedOn(turn.outcome) && isThreadOfMessageGone(conversation, turn, cause))
    unconfirmedMessages.moveToNextNewThread([turn.requestId])
}

const waitForTurnEnd = ({ activeSignal }: Turn) =>
  new Promise((done) => activeSignal.addEventListener('abort', done, { once: true }))

function isThreadOfMessageGone(
  { unconfirmedMessages, threads }: Conversation,
  turn: Turn,
  cause: unknown,
): boolean {
  const threadId = unconfirmedMessages.find(turn.requestId)?.threadId
  const thread = threads.getState().threads.find(({ id }) => id === threadId)
  // A conversation that isn't in the user's own list was probably shared.
  return isConversationGone(turn, cause, !thread || isSharedThread(thread))
}

/** Updates the message in the open conversation, if that is where it was sent. */
async function showResultIfThreadIsOpen(
  conversation: Conversation,
  requestId: string,
): Promise<void> {
  const { threadId: openThreadId, messages } = conversation.getState()
  const threadId = conversation.unconfirmedMessages.find(requestId)?.threadId
  if (threadId === undefined || threadId !== openThreadId) return
  if (threadId !== null) return refreshUnconfirmedMessages(conversation, threadId)
  // A new conversation has no history to reload.
  if (messages.length === 0) returnUndeliveredToComposer(conversation, null)
}
