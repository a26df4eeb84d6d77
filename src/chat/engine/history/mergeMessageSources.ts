import { getSession } from '../../../lib/session.ts'
import { parseTimeFromService } from '../../../lib/time.ts'
import type { ChatMessage } from '../records.ts'
import { getUserMessageDisplayText, mergeStoredIntoShownMessage } from '../sending/bubbles.ts'
import { GENERIC_ERROR_TEXT } from '../sending/failure.ts'
import type { UnconfirmedMessage } from '../sending/storedUnconfirmedMessages.ts'

/** IDs of the requests whose messages may still be answered. */
export interface OpenRequestIds {
  /** Requests that may still be delivered. */
  pendingIds: ReadonlySet<string>
  /** Requests that the service is working on. */
  runningIds: ReadonlySet<string>
}

/**
 * Returns the messages to display in a conversation, which come from three sources:
 *
 * - `storedMessages` are loaded from the service.
 * - `shownMessages` are currently displayed. Some exist only on this page, such as a stopped answer.
 * - `unconfirmedMessages` were sent from this browser tab, but the service hasn't stored them yet, or
 *   may not have received them. They are kept when the page reloads.
 */
export function mergeMessageSources(
  storedMessages: readonly ChatMessage[],
  shownMessages: readonly ChatMessage[],
  unconfirmedMessages: readonly UnconfirmedMessage[],
  requestIds: OpenRequestIds,
): ChatMessage[] {
  const currentMessages = removeOutdatedErrors(shownMessages, requestIds)
  const messages = keepIdsOfShownMessages(storedMessages, currentMessages)
  return insertUnconfirmedMessages(
    insertLocalMessages(messages, currentMessages),
    unconfirmedMessages,
    requestIds,
  )
}

/**
 * Removes requests that have failed on this page, but that the service is still working on. Their
 * question is removed, too, because the stored messages show the current state instead.
 */
function removeOutdatedErrors(
  shownMessages: readonly ChatMessage[],
  { runningIds }: OpenRequestIds,
): ChatMessage[] {
  const outdatedRequestIds = new Set(
    shownMessages
      .filter(({ hasFailed, clientRequestId = '' }) => hasFailed && runningIds.has(clientRequestId))
      .map(({ clientRequestId }) => clientRequestId),
  )
  return shownMessages.filter(
    ({ clientRequestId }) => !clientRequestId || !outdatedRequestIds.has(clientRequestId),
  )
}

/**
 * Keeps the IDs of messages that were sent from this device, so that React doesn't remount them.
 */
function keepIdsOfShownMessages(
  storedMessages: readonly ChatMessage[],
  shownMessages: readonly ChatMessage[],
): ChatMessage[] {
  const getRequestMessageKey = ({ role, clientRequestId }: ChatMessage) =>
    `${role}:${clientRequestId}`
  const sentMessages = new Map(
    shownMessages.flatMap((message) =>
      message.locallySubmittedAt ? [[getRequestMessageKey(message), message]] : [],
    ),
  )
  return storedMessages.map((message) => {
    const sentMessage = sentMessages.get(getRequestMessageKey(message))
    if (!sentMessage) return message
    // Use each ID only once, in case several stored messages belong to the same request.
    sentMessages.delete(getRequestMessageKey(message))
    return mergeStoredIntoShownMessage(sentMessage, message)
  })
}

/**
 * Inserts the displayed messages that exist only on this page, each below the message that was above
 * it.
 */
function insertLocalMessages(
  storedMessages: readonly ChatMessage[],
  shownMessages: readonly ChatMessage[],
): ChatMessage[] {
  const messages = [...storedMessages]
  let insertAt = 0
  for (const message of shownMessages) {
    const storedIndex = messages.findIndex(({ id }) => id === message.id)
    if (storedIndex >= 0) {
      // If the stored messages contain an answer to this message, insert the next local message
      // below that answer.
      const { role, clientRequestId } = messages[storedIndex + 1] ?? {}
      const isAnswered =
        role === 'assistant' && clientRequestId && clientRequestId === message.clientRequestId
      insertAt = storedIndex + (isAnswered ? 2 : 1)
    } else if (message.locallySubmittedAt && !message.storedId) {
      messages.splice(insertAt, 0, message)
      insertAt++
    }
  }
  return messages
}

/**
 * Inserts unconfirmed messages at the position where they were sent. The answer below each of them
 * then shows whether the message is still being sent or has failed, except for running requests,
 * whose status the service reports.
 */
export function insertUnconfirmedMessages(
  messages: readonly ChatMessage[],
  unconfirmedMessages: readonly UnconfirmedMessage[],
  { pendingIds, runningIds }: OpenRequestIds,
): ChatMessage[] {
  const allMessages = [...messages]
  for (const unconfirmed of unconfirmedMessages) {
    const { requestId } = unconfirmed
    const findRequestMessageIndex = (role: ChatMessage['role']) =>
      allMessages.findIndex(
        (message) => message.role === role && message.clientRequestId === requestId,
      )
    if (findRequestMessageIndex('user') < 0) {
      const insertAt = findPositionOfUnconfirmedMessage(allMessages, unconfirmed)
      allMessages.splice(insertAt, 0, createUserMessage(unconfirmed))
    }
    if (runningIds.has(requestId)) continue
    const answer = createPendingOrFailedAnswer(unconfirmed, pendingIds.has(requestId))
    const answerIndex = findRequestMessageIndex('assistant')
    if (answerIndex < 0) allMessages.splice(findRequestMessageIndex('user') + 1, 0, answer)
    // Replace the pending answer from an earlier call, because its message may have failed since.
    else if (allMessages[answerIndex]?.isStreaming) allMessages[answerIndex] = answer
  }
  return allMessages
}

/**
 * Finds the position of an unconfirmed message: below the messages that were above it when it was
 * sent, and above all newer ones. Times are only compared if necessary, because this device's clock
 * may be wrong.
 */
function findPositionOfUnconfirmedMessage(
  messages: readonly ChatMessage[],
  { above: idsAbove, sentAt }: UnconfirmedMessage,
): number {
  const lastIndexAbove = messages.findLastIndex(({ storedId, clientRequestId }) =>
    idsAbove?.some((id) => id === storedId || id === clientRequestId),
  )
  const isPositionKnown = lastIndexAbove >= 0 || idsAbove?.length === 0
  const newerIndex = messages.findIndex(({ role, storedId, created_at }, index) => {
    if (index <= lastIndexAbove || role === 'system') return false
    // Stored messages below the known position are newer, whatever their time.
    if (isPositionKnown && storedId !== null) return true
    return Number(parseTimeFromService(created_at)) > Date.parse(sentAt)
  })
  return newerIndex < 0 ? messages.length : newerIndex
}

const createUserMessage = (unconfirmed: UnconfirmedMessage): ChatMessage => ({
  id: `${unconfirmed.requestId}:user`,
  storedId: null,
  role: 'user',
  content: getUserMessageDisplayText(unconfirmed),
  created_at: unconfirmed.sentAt,
  clientRequestId: unconfirmed.requestId,
  authorId: getSession().user?.id ?? null,
  attachments: unconfirmed.files.length > 0 ? unconfirmed.files : undefined,
})

const createPendingOrFailedAnswer = (
  unconfirmed: UnconfirmedMessage,
  isPending: boolean,
): ChatMessage => ({
  id: `${unconfirmed.requestId}:assistant`,
  storedId: null,
  role: 'assistant',
  content: isPending ? '' : (unconfirmed.apology ?? GENERIC_ERROR_TEXT),
  created_at: unconfirmed.sentAt,
  clientRequestId: unconfirmed.requestId,
  ...(isPending
    ? { isStreaming: true }
    : { hasFailed: true, isLost: unconfirmed.isSpent === true }),
})
