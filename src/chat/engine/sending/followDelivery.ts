import type { Conversation } from '../conversation.ts'
import { showUnsent } from '../history/history.ts'
import { isShared } from '../threads/threads.ts'
import { apologyFor, hasSpentId, isConversationGone } from './failure.ts'
import type { ChatThread } from '../records.ts'
import type { Turn } from './turn.ts'

/**
 * Records whether a message was delivered, even if the user no longer waits for its answer. A
 * failure is displayed as soon as its conversation is open again.
 */
export async function followDelivery(
  conversation: Conversation,
  turn: Turn,
  delivery: Promise<unknown>,
): Promise<void> {
  const { unsent, threads, getState } = conversation
  const failure = await delivery.then(
    () => null,
    (cause: unknown) => ({ cause }),
  )
  if (!unsent.endAttempt(turn)) return
  const isLeft = () => turn.outcome === 'left' || turn.outcome === 'superseded'
  if (failure && (!turn.isOver || isLeft()))
    unsent.markFailed(turn.requestId, apologyFor(failure.cause), hasSpentId(turn, failure.cause))
  // The turn may still find its answer in the history, so wait for its end.
  if (failure && !turn.isOver) await ending(turn)
  if (!isLeft()) return
  const isAsked = ({ id }: ChatThread) => id === unsent.find(turn.requestId)?.threadId
  const thread = threads.getState().threads.find(isAsked)
  // The conversation can't be opened anymore, so its message moves to a new one.
  if (failure && isConversationGone(turn, failure.cause, !thread || isShared(thread)))
    unsent.moveToThread([turn.requestId], null)

  const threadId = unsent.find(turn.requestId)?.threadId
  if (threadId === undefined || threadId !== getState().threadId) return
  if (threadId === null) {
    if (getState().messages.length === 0) conversation.returnToField(null)
    return
  }
  await showUnsent(conversation, threadId)
}

const ending = ({ signal }: Turn) =>
  new Promise((done) => signal.addEventListener('abort', done, { once: true }))
