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
 * it. For example, if the page displays questions 1 and 2, and the service has only stored question
 * 1 and its answer, this returns question 1, its answer, and question 2.
 */
function insertPageOnlyMessages(
  storedMessages: readonly ChatMessage[],
  currentMessages: readonly ChatMessage[],
): ChatMessage[] {
  const messages = [...storedMessages]
  /** Index below the displayed message that was handled last. */
  let insertAt = 0
  for (const message of currentMessages) {
    const index = messages.findIndex(({ id }) => id === message.id)
    if (index >= 0) {
      // Insert the next message below this one, or below its answer if that is stored, too.
      insertAt = isAnswerTo(message, messages[index + 1]) ? index + 2 : index + 1
    } else if (existsOnlyOnThisPage(message)) {
      messages.splice(insertAt, 0, message)
      insertAt++
    }
  }
  return messages
}

const isAnswerTo = (question: ChatMessage, message: ChatMessage | undefined): boolean =>
  message?.role === 'assistant' &&
  Boolean(message.clientRequestId) &&
  message.clientRequestId === question.clientRequestId

/** Whether a message was sent or received by this page, but isn't known to be stored. */
const existsOnlyOnThisPage = ({ locallySubmittedAt, storedId }: ChatMessage): boolean =>
  locallySubmittedAt !== undefined && !storedId
