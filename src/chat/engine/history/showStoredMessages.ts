import type { Conversation } from '../conversation.ts'
import { findOpenThread } from '../findOpenThread.ts'
import type { ChatMessage } from '../records.ts'
import type { getFollowupRunStatuses } from './historyMessages.ts'
import { mergeMessageSources } from './mergeMessageSources.ts'
import { getCustomThreadTitle, getTitleFromFirstQuestion, replaceTitleMessage } from './title.ts'

interface StoredHistory {
  storedMessages: readonly ChatMessage[]
  /** Status of each request that accepts follow-ups, by the request ID of its question. */
  runStatuses: ReturnType<typeof getFollowupRunStatuses>
  /** Requests that were still being sent when the stored messages were requested. */
  pendingIds: ReadonlySet<string>
}

/** Displays the stored messages together with those that exist only on this device. */
export function showStoredMessages(
  conversation: Conversation,
  threadId: number,
  { storedMessages, runStatuses, pendingIds }: StoredHistory,
): void {
  const title =
    storedMessages.length > 0
      ? (getCustomThreadTitle(findOpenThread(conversation)) ??
        getTitleFromFirstQuestion(storedMessages))
      : null
  // Treat running requests as delivered, even if the history doesn't contain their question. The
  // service may store a question only together with its answer.
  const runningIds = new Set(
    [...runStatuses.keys()].filter((id) => runStatuses.get(id) === 'running'),
  )
  // Do this before merging the messages, because the conversation doesn't display those that have
  // returned to the composer.
  const possiblyDeliveredIds = new Set([...pendingIds, ...runningIds])
  conversation.returnUndeliveredToComposer(threadId, possiblyDeliveredIds)
  const messages = mergeMessageSources(
    storedMessages,
    conversation.getState().messages,
    conversation.unconfirmedMessages.getMessagesInThread(threadId),
    { pendingIds, runningIds },
  )
  conversation.setState({
    messages: replaceTitleMessage(messages, title),
    // Reset the folder or project for a new conversation, because this one already exists.
    filing: {},
  })
}
