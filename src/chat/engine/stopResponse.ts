import { path } from '../../lib/urls.ts'
import { finishTurn } from './bubbles.ts'
import type { Conversation } from './conversation.ts'
import { service } from './service.ts'

/** The user's Stop: keeps of the answer what was seen, and asks the service to end its work. */
export function stopResponse(conversation: Conversation): void {
  const { ports, waiting, turn } = conversation
  ports.voice.stop()
  ports.followups.stop()
  waiting?.end('stopped')
  conversation.waiting = null
  if (!turn) return

  finishTurn(conversation, turn, 'stopped')
  // Additions may keep the turn going at the service after its answer is complete here.
  conversation.turn = null
  tell('/api/v2/chat/send', { turn_control: 'stop', client_request_id: turn.requestId })
  if (turn.operationId)
    tell(path`/api/web-research/background/${turn.operationId}/cancel`, { summarize: false })
}

function tell(address: string, json: object): void {
  service(address, { method: 'POST', json, keepalive: true }).catch((error: unknown) =>
    console.warn('Quorvin: server Stop was not acknowledged.', error),
  )
}
