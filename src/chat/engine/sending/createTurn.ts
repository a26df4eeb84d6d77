import { createUuid } from '../../../lib/ids.ts'
import type { SendInput } from '../contract.ts'
import type { Conversation } from '../conversation.ts'
import { LOAD_ERROR_MESSAGE_ID } from '../localMessage.ts'
import type { ChatMessage } from '../records.ts'
import { Turn, type TurnStart } from './turn.ts'

/** Creates the turn for a new message, or for another attempt to send the same message. */
export function createTurn(conversation: Conversation, input: SendInput): Turn {
  const start = captureStateAtSending(conversation, input)
  const requestId =
    conversation.unconfirmedMessages.findReusableRequestId(start.threadId, input) ??
    findFailedRequestIdWithSameText(conversation, input) ??
    createUuid()
  return new Turn(requestId, input, start)
}

function captureStateAtSending(conversation: Conversation, input: SendInput): TurnStart {
  const { getState, driveQuestion } = conversation
  const { threadId, newThreadDestination } = getState()
  const isTextOnly = !input.files?.length && !input.quickAction
  const isAboutDriveFile = isTextOnly && driveQuestion?.text === input.text
  return {
    threadId,
    destination: newThreadDestination,
    idsAbove: getIdsSinceLastStoredMessage(conversation),
    driveFile: isAboutDriveFile ? driveQuestion.file : null,
  }
}

/**
 * Returns the IDs of the messages before the one that is being sent, starting with the last one
 * that the service has stored. They show the position of the new message later. Messages that
 * aren't stored yet are included, because the service may have received them before the connection
 * was lost.
 */
function getIdsSinceLastStoredMessage({ getState }: Conversation): TurnStart['idsAbove'] {
  const { messages } = getState()
  const lastStored = messages.findLastIndex(({ storedId }) => storedId !== null)
  const idsAbove = messages
    .slice(Math.max(lastStored, 0))
    .flatMap(({ storedId, clientRequestId }) => storedId ?? clientRequestId ?? [])
  const isUnknown = idsAbove.length === 0 && messages.some(({ id }) => id === LOAD_ERROR_MESSAGE_ID)
  return isUnknown ? undefined : idsAbove
}

/**
 * Finds an earlier request with the same text whose answer failed but may still arrive. Sending the
 * text again then continues that request.
 */
function findFailedRequestIdWithSameText(
  { getState }: Conversation,
  { text, files, quickAction }: SendInput,
) {
  if (files?.length || quickAction) return undefined
  const { messages } = getState()
  const isAnswerStillExpected = ({ clientRequestId }: ChatMessage) =>
    messages.some(
      (answer) =>
        answer.clientRequestId === clientRequestId &&
        answer.hasFailed &&
        !answer.willNeverBeAnswered,
    )
  return messages.findLast(
    (message) =>
      message.role === 'user' && message.content === text && isAnswerStillExpected(message),
  )?.clientRequestId
}
