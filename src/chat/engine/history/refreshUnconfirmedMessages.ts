import { pause } from '../../../lib/pause.ts'
import type { ChatState } from '../contract.ts'
import type { Conversation } from '../conversation.ts'
import { waitForChatState } from '../findOpenThread.ts'
import { MAX_DELIVERY_MS } from '../sending/unconfirmedMessages.ts'
import { reloadHistory } from './history.ts'
import { insertUnconfirmedMessages } from './insertUnconfirmedMessages.ts'

/**
 * Messages that were being sent when the page was reloaded may reach the service after the history
 * has loaded. This reloads the history when they have either arrived or failed.
 */
export async function refreshAfterDeliveryTimeout(
  conversation: Conversation,
  threadId: number,
): Promise<void> {
  const isSameVisit = conversation.createVisitCheck()
  await pause(MAX_DELIVERY_MS)
  if (isSameVisit()) await refreshUnconfirmedMessages(conversation, threadId)
}

/**
 * Updates the status of messages that were still being sent when the user left the conversation or
 * reloaded the page.
 */
export async function refreshUnconfirmedMessages(
  conversation: Conversation,
  threadId: number,
): Promise<void> {
  const isSameVisit = conversation.createVisitCheck()
  const isNewestRefresh = conversation.unconfirmedMessageRefreshes.start()
  const isChatIdle = ({ historyLoading, isSending }: ChatState) => !historyLoading && !isSending
  // Repeat the reload until it succeeds, because sending a message can cancel it. Only the newest
  // refresh does this, because two would keep canceling each other.
  while (isSameVisit() && isNewestRefresh() && (await waitForChatState(conversation, isChatIdle))) {
    try {
      const isReloaded = await reloadHistory(conversation, threadId)
      if (isReloaded) return
    } catch {
      // At least display the unconfirmed messages if the stored ones can't be loaded.
      if (isSameVisit()) showUnconfirmedMessages(conversation, threadId)
      return
    }
  }
}

function showUnconfirmedMessages(
  { setState, unconfirmedMessages }: Conversation,
  threadId: number,
): void {
  const unconfirmed = unconfirmedMessages.getMessagesInThread(threadId)
  const requestIds = {
    pendingIds: unconfirmedMessages.getPendingIds(),
    runningIds: new Set<string>(),
  }
  setState(({ messages }) => ({
    messages: insertUnconfirmedMessages(messages, unconfirmed, requestIds),
  }))
}
