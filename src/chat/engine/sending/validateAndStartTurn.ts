import { pause } from '../../../lib/pause.ts'
import type { RejectionReason, SendInput } from '../contract.ts'
import type { Conversation } from '../conversation.ts'
import { createTurn } from './createTurn.ts'
import { getRejectionReason } from './getRejectionReason.ts'
import { startNextTurn } from './startNextTurn.ts'
import { Turn } from './turn.ts'

/** How long a message waits for the browser, and for the panels to save their data. */
const MAX_WAIT_MS = 1500

/**
 * Checks a message. If it can be sent, adds it to the conversation with an empty answer below it,
 * and returns the new `Turn`. Otherwise, returns the reason why it was rejected.
 */
export async function validateAndStartTurn(
  conversation: Conversation,
  input: SendInput,
): Promise<Turn | RejectionReason> {
  const { draftUploads } = conversation.ports
  const { files = [] } = input
  draftUploads.retain(files)
  const turnOrReason = await startTurnUnlessRejected(conversation, input)
  if (!(turnOrReason instanceof Turn)) draftUploads.release(files)
  return turnOrReason
}

async function startTurnUnlessRejected(
  conversation: Conversation,
  input: SendInput,
): Promise<Turn | RejectionReason> {
  const reason = getRejectionReason(conversation, input)
  if (reason) return reason

  const { unconfirmedMessages, ports } = conversation
  const turn = createTurn(conversation, input)
  unconfirmedMessages.add(turn)
  conversation.setNextTurn(turn)
  const waitForTaskOrTimeout = (task: Promise<void>) =>
    Promise.race([task, pause(MAX_WAIT_MS, turn.activeSignal)])
  // Let the browser display the latest changes first, because the following steps take long on slow
  // phones.
  await waitForTaskOrTimeout(ports.waitForPaint())
  if (!turn.isOver) attachOpenPanelContext(conversation, turn)
  await waitForTaskOrTimeout(ports.flushObservations())

  // The message is now added to the conversation or rejected, so it's no longer the next one. If the
  // turn is over, the user may already be sending another message.
  if (!turn.isOver) conversation.setNextTurn(null)
  const laterReason = getRejectionReasonAfterWait(conversation, turn)
  if (laterReason) {
    unconfirmedMessages.markReturned([turn.requestId])
    return laterReason
  }
  startNextTurn(conversation, turn)
  return turn
}

/**
 * Adds the content of the open panels to the message that is being sent. If it can't be read, the
 * message is sent without it.
 */
function attachOpenPanelContext({ ports }: Conversation, turn: Turn): void {
  try {
    turn.panels = ports.getPanelContext(turn.start.threadId)
  } catch (error) {
    console.error('The open panels could not be read:', error)
  }
}

/** Checks what may have changed while the message was waiting. */
function getRejectionReasonAfterWait(
  { getState }: Conversation,
  turn: Turn,
): RejectionReason | null {
  if (turn.isOver) return turn.outcome === 'stopped' ? 'stopped' : 'left'
  return getState().historyLoading ? 'history-loading' : null
}
