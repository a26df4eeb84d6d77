import type { RejectionReason } from '../contract.ts'
import type { Conversation } from '../conversation.ts'
import { sendChatMessage } from './sendChatMessage.ts'

/** Sends a message on behalf of another feature. Throws an error if it isn't accepted. */
export async function sendTextOrThrow(
  conversation: Conversation,
  text: string,
  onFailure?: () => void,
): Promise<void> {
  const { accepted, done } = sendChatMessage(conversation, { text })
  const result = await accepted
  if (result !== true) throw new Error(REJECTION_MESSAGES[result])
  void done.then((hasSucceeded) => {
    if (!hasSucceeded) onFailure?.()
  })
}

const REJECTION_MESSAGES: Record<RejectionReason, string> = {
  empty: 'There’s nothing to send.',
  'too-long': 'The message is too long.',
  'history-loading': 'The conversation is still loading. Try again in a moment.',
  'previous-still-sending': 'Another message is being sent. Try again in a moment.',
  stopped: 'The message was stopped before it was sent.',
  left: 'The conversation was closed before the message was sent.',
}
