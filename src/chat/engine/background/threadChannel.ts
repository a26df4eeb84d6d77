import { connectRealtimeClient } from '../../../lib/realtime.ts'
import { getSession } from '../../../lib/session.ts'
import type { ChatState } from '../contract.ts'
import type { Conversation } from '../conversation.ts'
import { parseNumericId, isObjectWithFields, toTextOrEmpty } from '../../../lib/read.ts'
import type { ChatMessage, HistoryMessage } from '../records.ts'
import { findOpenThread, waitForChatState } from '../findOpenThread.ts'
import { addMissingMessages } from './appendReceivedMessages.ts'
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
  // Get the time before the following wait, which can take minutes. Otherwise, a displayed answer
  // would seem too old for the message to be a copy of it.
  const receivedAt = Date.now()
  const isAnswer = message.role === 'assistant'
  // Wait until this page has received its own answer completely, because the message may be a copy
  // of that answer.
  const isNotSending = ({ isSending }: ChatState) => !isSending
  if (isAnswer && !(await waitForChatState(conversation, isNotSending))) return
  const { messages } = conversation.getState()
  if (isCopyOfDisplayedMessage(message, messages)) return
  if (isOwnAnswerWithoutId(message, messages, receivedAt)) return
  const isAdded = await addMissingMessages(conversation, threadId, [message])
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

const MAX_DUPLICATE_AGE_MS = 60_000

/**
 * Whether the page already displays a received message. The channel may deliver a message twice
 * with different IDs, so this compares the author and the text. Messages that are more than a
 * minute apart don't count as copies: people sometimes write the same text again, such as "yes".
 */
const isCopyOfDisplayedMessage = (
  receivedMessage: HistoryMessage,
  shownMessages: readonly ChatMessage[],
) =>
  shownMessages.some(
    ({ role, content, authorId, created_at }) =>
      role === receivedMessage.role &&
      content === receivedMessage.message &&
      (authorId ?? null) === (receivedMessage.author_id ?? null) &&
      !areSentFarApart(created_at, receivedMessage.created_at ?? ''),
  )

/**
 * If one of the times is missing, the difference is `NaN`, and this returns false. The messages can
 * still count as copies then.
 */
const areSentFarApart = (timeA: string, timeB: string) =>
  Math.abs(Date.parse(timeA) - Date.parse(timeB)) > MAX_DUPLICATE_AGE_MS

/**
 * Whether a received message is the answer to this page's own message. The page already displays it,
 * but doesn't know its ID yet. Only the beginning of the text has to match, because the service may
 * have stored more of a stopped answer.
 */
const isOwnAnswerWithoutId = (
  receivedMessage: HistoryMessage,
  shownMessages: readonly ChatMessage[],
  receivedAt: number,
) =>
  receivedMessage.role === 'assistant' &&
  shownMessages.some(
    ({ storedId, content, workEndedAt = 0 }) =>
      storedId === null &&
      receivedAt - workEndedAt < MAX_DUPLICATE_AGE_MS &&
      content.trim() !== '' &&
      toTextOrEmpty(receivedMessage.message).trim().startsWith(content.trim()),
  )
