import type { Conversation } from '../conversation.ts'
import { findOpenThread } from '../findOpenThread.ts'
import type { ChatMessage } from '../records.ts'
import { returnUndeliveredToComposer } from '../sending/returnUndeliveredToComposer.ts'
import type { OpenRequestIds } from './insertUnconfirmedMessages.ts'
import { mergeMessageSources } from './mergeMessageSources.ts'
import { getCustomThreadTitle, getTitleFromFirstQuestion, replaceTitleMessage } from './title.ts'

/** Displays the stored messages together with those that exist only on this device. */
export function showStoredMessages(
  conversation: Conversation,
  threadId: number,
  storedMessages: readonly ChatMessage[],
  requestIds: OpenRequestIds,
): void {
  // Do this before merging the messages, because the conversation doesn't display those that have
  // returned to the composer. Running requests were delivered, even if the history doesn't contain
  // their question: the service may store a question only together with its answer.
  const possiblyDeliveredIds = new Set([...requestIds.pendingIds, ...requestIds.runningIds])
  returnUndeliveredToComposer(conversation, threadId, possiblyDeliveredIds)

  const messages = mergeMessageSources(
    storedMessages,
    conversation.getState().messages,
    conversation.unconfirmedMessages.getMessagesInThread(threadId),
    requestIds,
  )
  const title =
    storedMessages.length > 0
      ? (getCustomThreadTitle(findOpenThread(conversation)) ??
        getTitleFromFirstQuestion(storedMessages))
      : null
  conversation.setState({
    messages: replaceTitleMessage(messages, title),
    // Reset the folder or project for a new conversation, because this one already exists.
    newThreadDestination: {},
  })
}
