import type { Conversation } from '../conversation.ts'
import { fetchFileMetadataBatch } from '../history/fileMetadata.ts'
import { filesIn, toChatMessage } from '../history/historyMessages.ts'
import { idOf } from '../../../lib/read.ts'
import type { ChatMessage, HistoryMessage } from '../records.ts'
import { waitFor } from '../findOpenThread.ts'

/** Takes in what the user waits for, or has to know: the list leads to it. */
export async function receiveMessages(
  conversation: Conversation,
  threadId: number,
  arrived: readonly HistoryMessage[],
): Promise<void> {
  if (await addMessages(conversation, threadId, arrived))
    conversation.setState(({ arrivals }) => ({ arrivals: arrivals + 1 }))
}

/**
 * Puts messages that come by themselves at the end of the open conversation, as they will look
 * after a reload. Several ways may bring the same one. True when there was something to add.
 */
export async function addMessages(
  conversation: Conversation,
  threadId: number,
  arrived: readonly HistoryMessage[],
): Promise<boolean> {
  const { getState, threads } = conversation
  const now = new Date().toISOString()
  const readable = arrived
    .filter(isReadable)
    .map((message) => ({ ...message, created_at: message.created_at || now }))
  const updated_at = readable.at(-1)?.created_at ?? now
  const isKnown = ({ id }: HistoryMessage) =>
    getState().messages.some(({ storedId }) => storedId === idOf(id))
  if (readable.every(isKnown)) return false
  threads.change(threadId, { updated_at })
  if (getState().threadId !== threadId) return false

  const isCurrent = conversation.captureVisit()
  const files = await fetchFileMetadataBatch(filesIn(readable))
  if (!isCurrent()) return false
  // A history on its way replaces the list, and may have them or not.
  if (!(await waitFor(conversation, ({ historyLoading }) => !historyLoading))) return false
  const fresh = readable.filter((message) => !isKnown(message))
  if (fresh.length === 0) return false
  const details = { threadId, files, feedback: {} }
  const added = fresh.map((message, index): ChatMessage => toChatMessage(message, index, details))
  conversation.appendMessages(...added)
  return true
}

const isReadable = ({ id, role, message }: HistoryMessage): boolean =>
  idOf(id) !== null &&
  (role === 'assistant' || role === 'user') &&
  typeof message === 'string' &&
  message.trim() !== ''
