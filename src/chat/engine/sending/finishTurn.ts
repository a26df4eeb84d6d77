import { parseNumericId, toTextOrEmpty } from '../../../lib/read.ts'
import type { Conversation } from '../conversation.ts'
import type { ChatMessage } from '../records.ts'
import { isAnswered, type Turn, type TurnOutcome } from './turn.ts'
import { STOPPED } from './unconfirmedMessages.ts'

/** Ends a turn. The displayed part of its answer becomes a finished message. */
export function finishTurn(conversation: Conversation, turn: Turn, outcome: TurnOutcome): void {
  if (turn.isOver) return
  turn.end(outcome)
  recordDelivery(conversation, turn)
  if (conversation.currentTurn === turn) conversation.setState({ isSending: false, activity: null })

  const hasText = turn.answer.getText().trim() !== ''
  // The text of the assistant's answer may be missing, but still be in the history.
  const canStayEmpty = isAnswered(outcome) && !turn.isAnsweredByPerson
  if (hasText || canStayEmpty)
    conversation.changeMessage(turn.answerId, () => getFinishedMessageFields(turn))
  else conversation.removeMessage(turn.answerId)
}

/** Records whether the service has received the message, if the end of the turn shows that. */
function recordDelivery(
  { unconfirmedMessages }: Conversation,
  { requestId, outcome, isReceivedByService, isSentToService }: Turn,
): void {
  if (isAnswered(outcome) || (outcome === 'stopped' && isReceivedByService))
    unconfirmedMessages.markReceived([requestId])
  else if (outcome === 'stopped')
    unconfirmedMessages.markFailed(requestId, {
      failureText: STOPPED,
      // If the message was already sent, the service was told to stop this request ID.
      willNeverBeAnswered: isSentToService,
    })
}

function getFinishedMessageFields({
  answer,
  meta,
  recalledFiles,
  outcome,
}: Turn): Partial<ChatMessage> {
  const activityLog = answer.getActivity()
  return {
    storedId: parseNumericId(meta?.db_message_id),
    content: answer.getText(),
    isStreaming: false,
    ...(outcome === 'stopped' && { isStopped: true }),
    awaitingParticipation: false,
    toolMeta: meta ?? undefined,
    requestedModel: toTextOrEmpty(meta?.requested_model) || undefined,
    servedByModel: toTextOrEmpty(meta?.served_by_model) || undefined,
    servedByModelDisplay: toTextOrEmpty(meta?.served_by_model_display) || undefined,
    attachments: recalledFiles ?? undefined,
    activityLog: activityLog.length > 0 ? activityLog : undefined,
    thinkEndedAt: answer.firstShownAt,
    workEndedAt: Date.now(),
  }
}
