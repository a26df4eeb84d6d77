import { RequestError } from '../../../lib/http.ts'
import { path } from '../../../lib/urls.ts'
import { completeAnswerFromHistory } from '../answer/completeAnswerFromHistory.ts'
import type { Conversation } from '../conversation.ts'
import { sendRequest } from '../service.ts'
import { createSendError } from './admissionError.ts'
import { handleAnswerFailure } from './failure.ts'
import { finishTurn } from './finishTurn.ts'
import type { Turn } from './turn.ts'
import { STOPPED } from './unconfirmedMessages.ts'

/**
 * Stops the answer at the user's request, both here and on the service. The text that is already
 * displayed is kept.
 */
export function stopResponse(conversation: Conversation): void {
  const { ports, nextTurn, currentTurn } = conversation
  ports.voice.abortTranscription()
  ports.voice.stop()
  // The next message isn't in the conversation yet. Its text returns to the composer.
  nextTurn?.end('stopped')
  conversation.setNextTurn(null)
  // If the previous answer was already complete, the user only wanted to stop the next message.
  // Research that the previous answer has started continues.
  const wasOnlyNextTurnStopped = nextTurn && currentTurn?.isOver
  if (!currentTurn || wasOnlyNextTurnStopped) return ports.followups.stop()

  // Ask the service to stop even if this page has already received the complete answer, because
  // follow-ups may keep the request running.
  if (currentTurn.isSentToService)
    requestAnswerStop(currentTurn.requestId).then(
      () => completeAnswerFromHistory(conversation, currentTurn),
      logStopFailure,
    )
  ports.followups.stop()
  if (currentTurn.operationId) cancelResearch(currentTurn.operationId).catch(() => {})
  if (!currentTurn.isOver) endStoppedTurn(conversation, currentTurn)
  conversation.currentTurn = null
}

function endStoppedTurn(conversation: Conversation, turn: Turn): void {
  // Keep the part of the answer that has arrived.
  if (turn.isSentToService) finishTurn(conversation, turn, 'stopped')
  // There is no answer, so display an error message that says that the message wasn't sent.
  else handleAnswerFailure(conversation, turn, createSendError('StoppedError', STOPPED))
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
