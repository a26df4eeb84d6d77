import { createUuid } from '../../../lib/ids.ts'
import { pause } from '../../../lib/pause.ts'
import { createQuestionAndAnswerMessages, finishTurn } from './bubbles.ts'
import type { RejectionReason, SendInput } from '../contract.ts'
import type { Conversation } from '../conversation.ts'
import { handleAnswerFailure } from './failure.ts'
import { LOAD_ERROR_MESSAGE_ID, localMessage, TOO_LONG_MESSAGE_ID } from '../localMessage.ts'
import { isSharedThread } from '../threads/threads.ts'
import type { ChatMessage } from '../records.ts'
import { attachReferencedFilesToMessage } from './storedFiles.ts'
import { Turn, type TurnStart } from './turn.ts'

export const MAX_TEXT_LENGTH = 50_000
const MAX_WAIT_MS = 1500

/**
 * Checks a message. If it can be sent, adds it to the conversation with an empty answer below it,
 * and returns the new `Turn`. Otherwise, returns the reason why it was rejected.
 */
export async function validateAndStartTurn(
  conversation: Conversation,
  input: SendInput,
): Promise<Turn | RejectionReason> {
  const { drafts } = conversation.ports
  const { files = [] } = input
  drafts.retain(files)
  const turn = await createTurnOrGetRejectionReason(conversation, input)
  if (!(turn instanceof Turn)) drafts.release(files)
  return turn
}

async function createTurnOrGetRejectionReason(
  conversation: Conversation,
  input: SendInput,
): Promise<Turn | RejectionReason> {
  const reason = getMessageRejectionReason(conversation, input)
  if (reason) return reason
  const { unconfirmedMessages, ports } = conversation
  const start = captureStateAtSending(conversation, input)
  const requestId =
    unconfirmedMessages.findReusableRequestId(start.threadId, input) ??
    findFailedRequestIdWithSameText(conversation, input) ??
    createUuid()
  const turn = new Turn(requestId, input, start)
  unconfirmedMessages.add(turn)
  conversation.setPendingTurn(turn)
  const waitForTaskOrTimeout = (task: Promise<void>) =>
    Promise.race([task, pause(MAX_WAIT_MS, turn.signal)])
  // Let the browser display the new message first, because the following steps take long on slow
  // phones.
  await waitForTaskOrTimeout(ports.waitForPaint())
  if (!turn.isOver) attachOpenPanelContext(conversation, turn)
  await waitForTaskOrTimeout(ports.flushObservations())
  const refusal = clearPendingTurnAndGetRejection(conversation, turn)
  if (refusal) {
    unconfirmedMessages.markReturned(turn)
    return refusal
  }
  startTurnInConversation(conversation, turn)
  return turn
}

function getMessageRejectionReason(
  conversation: Conversation,
  { text, files }: SendInput,
): RejectionReason | null {
  if (conversation.getState().historyLoading) return 'history-loading'
  if (!text.trim() && !files?.length) return 'empty'
  if (text.length > MAX_TEXT_LENGTH) {
    showMessageTooLongWarning(conversation, text)
    return 'too-long'
  }
  const { pendingTurn, acceptedTurn } = conversation
  // Reject new messages while the previous one waits for its uploads. Otherwise, a message sent by
  // a panel would cancel it after minutes of uploading.
  const isWaitingForFiles =
    acceptedTurn &&
    !acceptedTurn.isOver &&
    !acceptedTurn.isPosted &&
    acceptedTurn.input.files?.length
  return pendingTurn || isWaitingForFiles ? 'superseded' : null
}

function showMessageTooLongWarning(conversation: Conversation, text: string): void {
  conversation.removeMessage(TOO_LONG_MESSAGE_ID)
  conversation.appendMessages(
    localMessage('assistant', getMessageTooLongWarning(text), TOO_LONG_MESSAGE_ID),
  )
  conversation.setState(({ arrivalCount }) => ({ arrivalCount: arrivalCount + 1 }))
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
      (answer) => answer.clientRequestId === clientRequestId && answer.hasFailed && !answer.isLost,
    )
  return messages.findLast(
    (message) =>
      message.role === 'user' && message.content === text && isAnswerStillExpected(message),
  )?.clientRequestId
}

function clearPendingTurnAndGetRejection(
  conversation: Conversation,
  turn: Turn,
): RejectionReason | null {
  if (turn.isOver) return turn.outcome === 'stopped' ? 'stopped' : 'left'
  conversation.setPendingTurn(null)
  return conversation.getState().historyLoading ? 'history-loading' : null
}

function captureStateAtSending(conversation: Conversation, input: SendInput): TurnStart {
  const { getState, driveQuestion } = conversation
  const { threadId, filing } = getState()
  const isTextOnly = !input.files?.length && !input.quickAction
  const isAboutDriveFile = isTextOnly && driveQuestion?.text === input.text
  return {
    threadId,
    filing,
    above: getIdsSinceLastStoredMessage(conversation),
    driveFile: isAboutDriveFile ? driveQuestion.file : null,
  }
}

/**
 * Adds the content of the open panels to the message that is being sent. If it can't be read, the
 * message is sent without it.
 */
function attachOpenPanelContext({ ports }: Conversation, turn: Turn): void {
  try {
    turn.panels = ports.getPanelContext(turn.start.threadId)
  } catch (error) {
    console.error('The open panels could not be read:', error)
  }
}

/**
 * Returns the IDs of the messages before the one that is being sent, starting with the last one
 * that the service has stored. They show the position of the new message later. Messages that
 * aren't stored yet are included, because the service may have received them before the connection
 * was lost.
 */
function getIdsSinceLastStoredMessage({ getState }: Conversation): TurnStart['above'] {
  const { messages } = getState()
  const lastStored = messages.findLastIndex(({ storedId }) => storedId !== null)
  const above = messages
    .slice(Math.max(lastStored, 0))
    .flatMap(({ storedId, clientRequestId }) => storedId ?? clientRequestId ?? [])
  const isUnknown = above.length === 0 && messages.some(({ id }) => id === LOAD_ERROR_MESSAGE_ID)
  return isUnknown ? undefined : above
}

function startTurnInConversation(conversation: Conversation, turn: Turn): void {
  const { ports } = conversation
  const { files = [], quickAction } = turn.input
  if (quickAction === 'review_document') ports.drafts.cancel(files)

  const previousTurn = conversation.acceptedTurn
  if (previousTurn && !previousTurn.isOver) endPreviousTurn(conversation, previousTurn, turn)
  ports.voice.stop()
  if (ports.voice.isOn())
    ports.voice.begin(ports.model.getSelected(), turn.input.spoken?.turnId ?? null)

  turn.isAccepted = true
  turn.rewordStep = ports.createStepRewriter(turn.progressId)
  conversation.acceptedTurn = turn
  conversation.driveQuestion = null
  conversation.historyLoads.invalidate()
  // Remove failed attempts to send the same message.
  const rejectedIds = conversation.unconfirmedMessages.removeRepeatedRejections(turn)
  for (const requestId of [turn.requestId, ...rejectedIds]) conversation.removeTurn(requestId)

  conversation.appendMessages(
    ...createQuestionAndAnswerMessages(turn, isTeamConversation(conversation, turn)),
  )
  void attachReferencedFilesToMessage(conversation, turn)
  const isFromProject = conversation.getState().view === 'project'
  conversation.showChat({
    isSending: true,
    activity: null,
    ...(isFromProject && !ports.isNarrow() && { sidePanel: 'project_context' }),
  })
}

/**
 * Ends the previous answer when a new message is sent. The answer keeps its displayed text. If its
 * message was never sent, an error message says so.
 */
function endPreviousTurn(conversation: Conversation, previousTurn: Turn, nextTurn: Turn): void {
  if (!previousTurn.isPosted)
    return handleAnswerFailure(conversation, previousTurn, new Error(NEVER_SENT_TEXT))
  finishTurn(conversation, previousTurn, 'superseded')
  // Forget the previous message if the service has received it, so that sending the same text again
  // creates a new message.
  if (previousTurn.isReceived && previousTurn.requestId !== nextTurn.requestId)
    conversation.unconfirmedMessages.markReceived([previousTurn.requestId])
}

const NEVER_SENT_TEXT = 'Another message was sent before this one went out.'

/** Whether other people may answer instead of the assistant. */
function isTeamConversation(conversation: Conversation, { input, start }: Turn): boolean {
  if (input.projectId || start.filing.projectId || conversation.getState().project) return true
  const { threads, status } = conversation.threads.getState()
  if (start.threadId === null || status !== 'loaded') return false
  const thread = threads.find(({ id }) => id === start.threadId)
  return !thread || isSharedThread(thread)
}

const getMessageTooLongWarning = (
  text: string,
) => `⚠️ **Message too long** (${Math.round(text.length / 1024)}KB)

That's too much text to paste directly — it would overwhelm the connection.

**Instead, please:**
1. Save the content as a file
2. Click the 📎 button to attach it
3. Then ask your question about the file`
