import { startPoll } from '../../../lib/poll.ts'
import { session } from '../../../lib/session.ts'
import type { Conversation } from '../conversation.ts'
import { isFields, listOf, textOf } from '../../../lib/read.ts'
import type { HistoryMessage } from '../records.ts'
import { service } from '../service.ts'
import { openVisit, waitFor } from '../findOpenThread.ts'
import { receiveMessages } from './receiveMessages.ts'
import { whileSame } from '../../../lib/whileSame.ts'

/** Polls for messages that the assistant sends on its own initiative. Pauses during an answer. */
export function presentAlerts(conversation: Conversation): () => void {
  const { getState } = conversation

  async function look(signal: AbortSignal) {
    const { threadId, isSending } = getState()
    if (!threadId || isSending) return
    const { messages } = await service('/api/assistant-alerts/present', {
      method: 'POST',
      json: { thread_id: threadId },
      signal,
    })
    // The service returns these messages only once. If the user has sent a message in the meantime,
    // display them after its answer.
    if (!(await waitFor(conversation, (state) => !state.isSending))) return
    await receiveMessages(conversation, threadId, listOf<unknown>(messages).flatMap(readAlert))
  }
  const pick = () => (session().user ? openVisit(conversation) : null)
  return whileSame([conversation], pick, () => startPoll(look, { everyMs: 15_000 }))
}

function readAlert(record: unknown): HistoryMessage[] {
  if (!isFields(record)) return []
  const message = textOf(record['message']) || textOf(record['content'])
  return [{ ...record, role: 'assistant', message }]
}
