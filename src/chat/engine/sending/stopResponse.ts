import { RequestError } from '../../../lib/http.ts'
import { path } from '../../../lib/urls.ts'
import { createSendError } from './admissionError.ts'
import { finishTurn } from './bubbles.ts'
import type { Conversation } from '../conversation.ts'
import { handleAnswerFailure } from './failure.ts'
import { sendRequest } from '../service.ts'
import { completeAnswerFromHistory } from '../answer/storedAnswer.ts'
import { STOPPED } from './unconfirmedMessages.ts'

/**
 * Stops the answer at the user's request, both here and on the service. The text that is already
 * displayed is kept.
 */
export function stopResponse(conversation: Conversation): void {
  const { ports, pendingTurn } = conversation
  // If the previous answer is complete and a new message is being sent, only stop the new message.
  // Research that the previous answer has started continues.
  const turnToStop =
    pendingTurn && conversation.acceptedTurn?.isOver ? null : conversation.acceptedTurn
  ports.voice.abortTranscription()
  ports.voice.stop()
  pendingTurn?.end('stopped')
  conversation.setPendingTurn(null)
  // Ask the service to stop even if this page has already received the complete answer, because
  // follow-ups may keep the request running.
  if (turnToStop?.isPosted)
    requestAnswerStop(turnToStop.requestId).then(
      () => completeAnswerFromHistory(conversation, turnToStop),
      logStopFailure,
    )
  ports.followups.stop()
  if (!turnToStop) return

  if (turnToStop.operationId) cancelResearch(turnToStop.operationId).catch(() => {})
  if (turnToStop.isPosted || turnToStop.isOver) finishTurn(conversation, turnToStop, 'stopped')
  else handleAnswerFailure(conversation, turnToStop, createSendError('StoppedError', STOPPED))
  conversation.acceptedTurn = null
}

const requestAnswerStop = (requestId: string) =>
  sendRequest('/api/v2/chat/send', {
    method: 'POST',
    json: { turn_control: 'stop', client_request_id: requestId },
    keepalive: true,
  })

const cancelResearch = (operationId: string) =>
  sendRequest(path`/api/web-research/background/${operationId}/cancel`, {
    method: 'POST',
    json: { summarize: false },
    headers: { 'X-Requested-With': 'XMLHttpRequest' },
    keepalive: true,
  })

function logStopFailure(error: unknown): void {
  const hasResponded = error instanceof RequestError && error.status > 0
  console.warn(
    hasResponded
      ? 'Quorvin: server Stop was not acknowledged.'
      : 'Quorvin: server Stop could not be confirmed.',
  )
}
