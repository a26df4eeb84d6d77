import { pollUntilStopped } from '../../../lib/poll.ts'
import { getSession } from '../../../lib/session.ts'
import type { Conversation } from '../conversation.ts'
import { isObjectWithFields, toArrayOrEmpty, toTextOrEmpty } from '../../../lib/read.ts'
import type { HistoryMessage } from '../records.ts'
import { sendRequest } from '../service.ts'
import { getLoadedThreadVisitKey, waitForChatState } from '../findOpenThread.ts'
import { appendReceivedMessages } from './appendReceivedMessages.ts'
import { restartOnValueChange } from '../../../lib/restartOnValueChange.ts'

/** Polls for messages that the assistant sends on its own initiative. Pauses during an answer. */
export function startAlertPolling(conversation: Conversation): () => void {
  const { getState } = conversation

  async function loadAndShowNewAlerts(signal: AbortSignal) {
    const { threadId, isSending } = getState()
    if (!threadId || isSending) return
    const { messages } = await sendRequest('/api/assistant-alerts/present', {
      method: 'POST',
      json: { thread_id: threadId },
      signal,
    })
    // If the user has sent a message in the meantime, display the new ones after its answer. Don't
    // discard them, because the service returns them only once.
    const isStillOpen = await waitForChatState(conversation, (state) => !state.isSending)
    // The next time the user opens the conversation, its history contains the messages.
    if (!isStillOpen) return
    await appendReceivedMessages(
      conversation,
      threadId,
      toArrayOrEmpty<unknown>(messages).flatMap(toAlertMessages),
    )
  }
  const getThreadVisitToPoll = () =>
    getSession().user ? getLoadedThreadVisitKey(conversation) : null
  return restartOnValueChange([conversation], getThreadVisitToPoll, () =>
    pollUntilStopped(loadAndShowNewAlerts, { everyMs: 15_000 }),
  )
}

function toAlertMessages(record: unknown): HistoryMessage[] {
  if (!isObjectWithFields(record)) return []
  const message = toTextOrEmpty(record['message']) || toTextOrEmpty(record['content'])
  return [{ ...record, role: 'assistant', message }]
}
