import type { Conversation } from '../conversation.ts'
import { isSharedThread } from '../threads/threads.ts'
import { handleAnswerFailure } from './failure.ts'
import { finishTurn } from './finishTurn.ts'
import { attachReferencedFilesToMessage } from './storedFiles.ts'
import type { Turn } from './turn.ts'
import { createQuestionAndAnswerMessages } from './turnMessages.ts'

/**
 * Adds a message to the conversation, with an empty answer below it. Ends the previous answer if
 * it's still streaming.
 */
export function startNextTurn(conversation: Conversation, turn: Turn): void {
  const { ports } = conversation
  const { files = [], quickAction } = turn.input
  // Documents to review are uploaded again, because the service processes them differently.
  if (quickAction === 'review_document') ports.draftUploads.cancel(files)

  endPreviousTurn(conversation, turn)
  restartVoice(conversation, turn)
  turn.rewordStep = ports.createStepRewriter(turn.progressId)
  conversation.currentTurn = turn
  // Only the first message after `prefill` can be about its cloud file.
  conversation.driveQuestion = null
  addTurnMessages(conversation, turn)
  void attachReferencedFilesToMessage(conversation, turn)

  // If the message was sent from the page of a project, show the project next to the conversation.
  const shouldShowProject = conversation.getState().view === 'project' && !ports.isNarrow()
  conversation.showChat({
    isSending: true,
    activity: null,
    ...(shouldShowProject && { sidePanel: 'project_context' }),
  })
}

/**
 * Ends the previous turn if it isn't over. If its message was never sent, an error message says so.
 * Otherwise, the answer keeps its displayed text.
 */
function endPreviousTurn(conversation: Conversation, nextTurn: Turn): void {
  const previousTurn = conversation.currentTurn
  if (!previousTurn || previousTurn.isOver) return
  if (!previousTurn.isSentToService)
    return handleAnswerFailure(conversation, previousTurn, new Error(NEVER_SENT_TEXT))
  finishTurn(conversation, previousTurn, 'superseded')
  const isSameMessage = previousTurn.requestId === nextTurn.requestId
  // Forget the previous message, so that sending the same text again creates a new message.
  if (previousTurn.isReceivedByService && !isSameMessage)
    conversation.unconfirmedMessages.markReceived([previousTurn.requestId])
}

const NEVER_SENT_TEXT = 'Another message was sent before this one went out.'

/** Stops reading the previous answer aloud, and prepares for the next one. */
function restartVoice({ ports }: Conversation, { input }: Turn): void {
  const { voice, model } = ports
  voice.stop()
  if (voice.isOn()) voice.begin(model.getSelected(), input.spoken?.turnId ?? null)
}

/**
 * Adds the message and its empty answer to the list. They replace failed attempts to send the same
 * message.
 */
function addTurnMessages(conversation: Conversation, turn: Turn): void {
  turn.isInConversation = true
  // Pending responses don't contain the new message.
  conversation.historyLoads.invalidate()
  const rejectedIds = conversation.unconfirmedMessages.removeRepeatedRejections(turn)
  for (const requestId of [turn.requestId, ...rejectedIds]) conversation.removeTurn(requestId)
  conversation.appendMessages(
    ...createQuestionAndAnswerMessages(turn, isTeamConversation(conversation, turn)),
  )
}

/** Whether other people may answer instead of the assistant. */
function isTeamConversation(conversation: Conversation, { input, start }: Turn): boolean {
  if (input.projectId || start.destination.projectId || conversation.getState().project) return true
  const { threads, status } = conversation.threads.getState()
  if (start.threadId === null || status !== 'loaded') return false
  const thread = threads.find(({ id }) => id === start.threadId)
  return !thread || isSharedThread(thread)
}
