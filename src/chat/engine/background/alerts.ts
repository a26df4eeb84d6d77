import { startPoll } from '../../../lib/poll.ts'
import { session } from '../../../lib/session.ts'
import type { Conversation } from '../conversation.ts'
import { isFields, toList, toText } from '../../../lib/read.ts'
import type { HistoryMessage } from '../records.ts'
import { sendRequest } from '../service.ts'
import { getVisitKey, waitForState } from '../findOpenThread.ts'
import { receiveMessages } from './receiveMessages.ts'
import { runForCurrentValue } from '../../../lib/runForCurrentValue.ts'

/** Polls for messages that the assistant sends on its own initiative. Pauses during an answer. */
export function startAlertPolling(conversation: Conversation): () => void {
  const { getState } = conversation

  async function pollForAlerts(signal: AbortSignal) {
    const { threadId, isSending } = getState()
    if (!threadId || isSending) return
    const { messages } = await sendRequest('/api/assistant-alerts/present', {
      method: 'POST',
      json: { thread_id: threadId },
      signal,
    })
    // The service returns these messages only once, so they must not be discarded. If the user has
    // sent a message in the meantime, display them after its answer.
    if (!(await waitForState(conversation, (state) => !state.isSending))) return
    await receiveMessages(
      conversation,
      threadId,
      toList<unknown>(messages).flatMap(toAlertMessages),
    )
  }
  const getPollingKey = () => (session().user ? getVisitKey(conversation) : null)
  return runForCurrentValue([conversation], getPollingKey, () =>
    startPoll(pollForAlerts, { everyMs: 15_000 }),
  )
}

function toAlertMessages(record: unknown): HistoryMessage[] {
  if (!isFields(record)) return []
  const message = toText(record['message']) || toText(record['content'])
  return [{ ...record, role: 'assistant', message }]
}
