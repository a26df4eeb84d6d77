import { getSession } from '../../../lib/session.ts'
import { parseTimeFromService } from '../../../lib/time.ts'
import type { ChatMessage } from '../records.ts'
import { GENERIC_ERROR_TEXT } from '../sending/failure.ts'
import type { UnconfirmedMessage } from '../sending/storedUnconfirmedMessages.ts'
import { getUserMessageDisplayText } from '../sending/turnMessages.ts'

/** IDs of the requests whose messages may still be answered. */
export interface OpenRequestIds {
  /** Requests that may still be delivered. */
  pendingIds: ReadonlySet<string>
  /** Requests that the service is working on. */
  runningIds: ReadonlySet<string>
}

/**
 * Inserts unconfirmed messages at the position where they were sent. An answer below each of them
 * shows whether the message is still being sent or has failed. Running requests don't get such an
 * answer, because the service reports their status.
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
 * sent (`idsAbove`), and above all newer ones. With `idsAbove: [12]`, it's inserted between the
 * stored messages 12 and 13.
 */
function findPositionOfUnconfirmedMessage(
  messages: readonly ChatMessage[],
  { idsAbove, sentAt }: UnconfirmedMessage,
): number {
  const lastIndexAbove = messages.findLastIndex(({ storedId, clientRequestId }) =>
    idsAbove?.some((id) => id === storedId || id === clientRequestId),
  )
  const wasFirstMessage = idsAbove?.length === 0
  const isPositionKnown = wasFirstMessage || lastIndexAbove >= 0
  const wasSentLater = ({ created_at }: ChatMessage) =>
    Number(parseTimeFromService(created_at)) > Date.parse(sentAt)

  const indexBelow = messages.findIndex((message, index) => {
    if (index <= lastIndexAbove || message.role === 'system') return false
    // All stored messages below a known position are newer. Don't compare their times, because this
    // device's clock may be wrong.
    if (isPositionKnown && message.storedId !== null) return true
    return wasSentLater(message)
  })
  return indexBelow < 0 ? messages.length : indexBelow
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

function createPendingOrFailedAnswer(
  { requestId, sentAt, failureText, willNeverBeAnswered }: UnconfirmedMessage,
  isPending: boolean,
): ChatMessage {
  const answer = {
    id: `${requestId}:assistant`,
    storedId: null,
    role: 'assistant' as const,
    created_at: sentAt,
    clientRequestId: requestId,
  }
  if (isPending) return { ...answer, content: '', isStreaming: true }
  return {
    ...answer,
    content: failureText ?? GENERIC_ERROR_TEXT,
    hasFailed: true,
    willNeverBeAnswered,
  }
}
