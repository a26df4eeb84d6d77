import type { Conversation } from '../conversation.ts'
import { refreshUnconfirmedMessages } from '../history/refreshUnconfirmedMessages.ts'
import { isSharedThread } from '../threads/threads.ts'
import { getMessageFailure, isConversationGone } from './failure.ts'
import { returnUndeliveredToComposer } from './returnUndeliveredToComposer.ts'
import { hasUserMovedOn, type Turn } from './turn.ts'

/**
 * Records whether a message was delivered, even if the user has left its conversation or sent
 * another message in the meantime. A failure is displayed as soon as the conversation is open again.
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
  const isNewestAttempt = unconfirmedMessages.endAttempt(turn)
  // If the user has sent the same message again, that attempt decides whether it was delivered.
  if (!isNewestAttempt) return

  if (failure) {
    // The turn has already recorded how it ended, for example that the user has stopped it.
    if (turn.isOver && !hasUserMovedOn(turn.outcome)) return
    unconfirmedMessages.markFailed(turn.requestId, getMessageFailure(turn, failure.cause))
    // The turn displays the failure itself, unless it finds the answer in the history. But the user
    // may leave before that.
    if (!turn.isOver) await waitForTurnEnd(turn)
  }
  if (!hasUserMovedOn(turn.outcome)) return

  if (failure && isThreadOfMessageGone(conversation, turn, failure.cause))
    unconfirmedMessages.moveToNextNewThread([turn.requestId])
  await showDeliveryIfThreadIsOpen(conversation, turn.requestId)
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
async function showDeliveryIfThreadIsOpen(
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
