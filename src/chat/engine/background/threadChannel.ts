import { connectRealtimeClient } from '../../../lib/realtime.ts'
import { getSession } from '../../../lib/session.ts'
import type { ChatState } from '../contract.ts'
import type { Conversation } from '../conversation.ts'
import { parseNumericId, isObjectWithFields, toTextOrEmpty } from '../../../lib/read.ts'
import type { HistoryMessage } from '../records.ts'
import { findOpenThread, waitForChatState } from '../findOpenThread.ts'
import { addMissingMessages } from './appendReceivedMessages.ts'
import { isDuplicateMessage } from './isDuplicateMessage.ts'
import { restartOnValueChange } from '../../../lib/restartOnValueChange.ts'

/** Receives messages from other project members by realtime channel, where it's available. */
export function subscribeToOpenProjectThread(conversation: Conversation): () => void {
  const getProjectThreadId = () => {
    const thread = findOpenThread(conversation)
    return thread?.project_id ? thread.id : null
  }
  return restartOnValueChange(
    [conversation, conversation.threads],
    getProjectThreadId,
    (threadId) => {
      const client = connectRealtimeClient()
      if (!client) return () => {}
      const channelName = `thread.${threadId}`
      const channel = client.subscribe(channelName)
      channel.bind('new-message', (data) => {
        const message = readChannelMessage(data)
        if (message) void addMessageIfNew(conversation, threadId, message)
      })
      return () => {
        channel.unbind_all()
        client.unsubscribe(channelName)
        client.disconnect()
      }
    },
  )
}

async function addMessageIfNew(
  conversation: Conversation,
  threadId: number,
  message: HistoryMessage,
): Promise<void> {
  // Get the time now, because the following wait can take minutes.
  const receivedAt = Date.now()
  const isAnswer = message.role === 'assistant'
  // Wait until this page has received its own answer completely, because the message may be a
  // duplicate of that answer.
  const isNotSending = ({ isSending }: ChatState) => !isSending
  if (isAnswer && !(await waitForChatState(conversation, isNotSending))) return
  if (isDuplicateMessage(message, conversation.getState().messages, receivedAt)) return
  const isAdded = await addMissingMessages(conversation, threadId, [message])
  // Answers can have images, which the channel doesn't deliver. The next check for new messages
  // loads them.
  if (isAdded && isAnswer)
    conversation.changeMessage(String(message.id), () => ({ isFromRealtime: true }))
}

/**
 * Reads a message from the realtime channel. The user's own messages are skipped, because the page
 * already displays them.
 */
function readChannelMessage(data: unknown): HistoryMessage | null {
  if (!isObjectWithFields(data)) return null
  const { messageId, role, message, createdAt, userId, userName } = data
  const id = parseNumericId(messageId)
  const author = parseNumericId(userId)
  if (!id || (role !== 'user' && role !== 'assistant') || author === getSession().user?.id)
    return null
  return {
    id,
    role,
    message: toTextOrEmpty(message),
    created_at: toTextOrEmpty(createdAt),
    ...(role === 'user' && author && { author_id: author, author_name: toTextOrEmpty(userName) }),
  }
}
