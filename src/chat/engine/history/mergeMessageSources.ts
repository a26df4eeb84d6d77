import type { ChatMessage } from '../records.ts'
import { mergeStoredIntoShownMessage } from '../sending/turnMessages.ts'
import type { UnconfirmedMessage } from '../sending/storedUnconfirmedMessages.ts'
import { insertUnconfirmedMessages, type OpenRequestIds } from './insertUnconfirmedMessages.ts'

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
  const currentMessages = removeOutdatedFailedRequests(shownMessages, requestIds)
  const messages = keepIdsOfShownMessages(storedMessages, currentMessages)
  const allMessages = insertPageOnlyMessages(messages, currentMessages)
  return insertUnconfirmedMessages(allMessages, unconfirmedMessages, requestIds)
}

/**
 * Removes requests that have failed on this page, but that the service is still working on. Their
 * question is removed, too, because the stored messages show the current state instead.
 */
function removeOutdatedFailedRequests(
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
  currentMessages: readonly ChatMessage[],
): ChatMessage[] {
  const getRequestMessageKey = ({ role, clientRequestId }: ChatMessage) =>
    `${role}:${clientRequestId}`
  const sentMessages = new Map(
    currentMessages.flatMap((message) =>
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
 * it. If the page displays questions 1 and 2, and the service has only stored question 1 and its answer,
 * returns question 1, its answer, and question 2.
 */
function insertPageOnlyMessages(
  storedMessages: readonly ChatMessage[],
  currentMessages: readonly ChatMessage[],
): ChatMessage[] {
  const messages = [...storedMessages]
  let messageAbove: ChatMessage | null = null
  for (const message of currentMessages) {
    const isStored = storedMessages.some(({ id }) => id === message.id)
    if (isStored) messageAbove = message
    else if (existsOnlyOnThisPage(message)) {
      messages.splice(findIndexBelow(messages, messageAbove), 0, message)
      messageAbove = message
    }
  }
  return messages
}

/** Returns the index below a message and its answer, or 0 if there is no message. */
function findIndexBelow(messages: readonly ChatMessage[], messageAbove: ChatMessage | null) {
  if (!messageAbove) return 0
  const { id, clientRequestId } = messageAbove
  const nextIndex = messages.findIndex((message) => message.id === id) + 1
  const nextMessage = messages[nextIndex]
  const isAnswer =
    nextMessage?.role === 'assistant' &&
    clientRequestId &&
    nextMessage.clientRequestId === clientRequestId
  return isAnswer ? nextIndex + 1 : nextIndex
}

/** Whether a message was sent or received by this page, but isn't known to be stored. */
const existsOnlyOnThisPage = ({ locallySubmittedAt, storedId }: ChatMessage): boolean =>
  locallySubmittedAt !== undefined && !storedId
