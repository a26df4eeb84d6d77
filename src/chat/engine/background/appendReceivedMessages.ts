import type { Conversation } from '../conversation.ts'
import { fetchFileMetadataBatch } from '../history/fileMetadata.ts'
import { getMessageFileIds, toChatMessage } from '../history/historyMessages.ts'
import { parseNumericId } from '../../../lib/read.ts'
import type { ChatMessage, HistoryMessage } from '../records.ts'
import { waitForChatState } from '../findOpenThread.ts'

/**
 * Adds important messages to the conversation, such as a result that the user is waiting for. The
 * message list scrolls to them.
 */
export async function appendReceivedMessages(
  conversation: Conversation,
  threadId: number,
  receivedMessages: readonly HistoryMessage[],
): Promise<void> {
  if (await addMissingMessages(conversation, threadId, receivedMessages))
    conversation.setState(({ arrivalCount }) => ({ arrivalCount: arrivalCount + 1 }))
}

/**
 * Appends messages that arrive in the background, as they will look after a reload. Skips
 * duplicates, because a message may arrive in several ways. Returns whether any was added.
 */
export async function addMissingMessages(
  conversation: Conversation,
  threadId: number,
  receivedMessages: readonly HistoryMessage[],
): Promise<boolean> {
  const { getState, threads } = conversation
  const now = new Date().toISOString()
  const readableMessages = receivedMessages
    .filter(isValidMessage)
    .map((message) => ({ ...message, created_at: message.created_at || now }))
  const updated_at = readableMessages.at(-1)?.created_at ?? now
  const isInConversation = ({ id }: HistoryMessage) =>
    getState().messages.some(({ storedId }) => storedId === parseNumericId(id))
  if (readableMessages.every(isInConversation)) return false
  threads.change(threadId, { updated_at })
  if (getState().threadId !== threadId) return false

  const isCurrent = conversation.createVisitCheck()
  const files = await fetchFileMetadataBatch(getMessageFileIds(readableMessages))
  if (!isCurrent()) return false
  // Wait for a pending history request. It replaces all messages in the list, and may already load
  // the new ones.
  if (!(await waitForChatState(conversation, ({ historyLoading }) => !historyLoading))) return false
  const newMessages = readableMessages.filter((message) => !isInConversation(message))
  if (newMessages.length === 0) return false
  const details = { threadId, files, feedback: {} }
  const chatMessages = newMessages.map((message, index): ChatMessage =>
    toChatMessage(message, index, details),
  )
  conversation.appendMessages(...chatMessages)
  return true
}

const isValidMessage = ({ id, role, message }: HistoryMessage): boolean =>
  parseNumericId(id) !== null &&
  (role === 'assistant' || role === 'user') &&
  typeof message === 'string' &&
  message.trim() !== ''
