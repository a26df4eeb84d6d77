import type { RejectionReason, SendInput } from '../contract.ts'
import type { Conversation } from '../conversation.ts'
import { showAppMessage, TOO_LONG_MESSAGE_ID } from '../localMessage.ts'

export const MAX_TEXT_LENGTH = 50_000

/** Returns why a message can't be sent now, or null if it can. */
export function getRejectionReason(
  conversation: Conversation,
  { text, files }: SendInput,
): RejectionReason | null {
  if (conversation.getState().historyLoading) return 'history-loading'
  if (!text.trim() && !files?.length) return 'empty'
  if (text.length > MAX_TEXT_LENGTH) {
    showMessageTooLongWarning(conversation, text)
    return 'too-long'
  }
  return isPreviousMessageStillSending(conversation) ? 'previous-still-sending' : null
}

function isPreviousMessageStillSending({ nextTurn, currentTurn }: Conversation): boolean {
  if (nextTurn) return true
  if (!currentTurn || currentTurn.isOver || currentTurn.isSentToService) return false
  // Wait for the uploads of the previous message. Otherwise, a message sent by a panel would cancel
  // it after minutes of uploading.
  return Boolean(currentTurn.input.files?.length)
}

function showMessageTooLongWarning(conversation: Conversation, text: string): void {
  showAppMessage(conversation, TOO_LONG_MESSAGE_ID, getMessageTooLongWarning(text))
  conversation.setState(({ arrivalCount }) => ({ arrivalCount: arrivalCount + 1 }))
}

const getMessageTooLongWarning = (
  text: string,
) => `⚠️ **Message too long** (${Math.round(text.length / 1024)}KB)

That's too much text to paste directly — it would overwhelm the connection.

**Instead, please:**
1. Save the content as a file
2. Click the 📎 button to attach it
3. Then ask your question about the file`
