import type { Conversation } from '../conversation.ts'
import { GONE_MESSAGE_ID, LOAD_ERROR_MESSAGE_ID, showAppMessage } from '../localMessage.ts'

const GONE_TEXT = 'This conversation was deleted or is no longer shared with you.'

/**
 * Called when the conversation was deleted or is no longer shared. Its loaded messages stay
 * visible, and unconfirmed ones move to the next new conversation.
 */
export function handleUnavailableConversation(conversation: Conversation): void {
  const { threadId } = conversation.getState()
  const unconfirmedIds = conversation.unconfirmedMessages
    .getMessagesInThread(threadId)
    .map(({ requestId }) => requestId)
  conversation.unconfirmedMessages.moveToNextNewThread(unconfirmedIds)

  conversation.removeMessage(LOAD_ERROR_MESSAGE_ID)
  showAppMessage(conversation, GONE_MESSAGE_ID, GONE_TEXT)
  // Remove the conversation from both places in which `findOpenThread` looks for it.
  conversation.openedListEntry = null
  if (threadId) conversation.threads.remove(threadId)
  void conversation.threads.load()
}
