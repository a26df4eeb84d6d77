/*
 * Turns one response with review results into messages for a single conversation, together with
 * the cursor and flags for the next request. The envelope is checked first, then each message
 * against it, and one bad message rejects the whole response.
 */
import { isObjectWithFields, type Fields } from '../../../lib/read.ts'
import type { HistoryMessage } from '../records.ts'

/** Reads new review results from a response. Throws an error if any of its messages is invalid. */
export function readEmailReviewUpdates(
  response: Fields,
  threadId: number,
  previousResultId: number,
) {
  const { thread_id, messages, after_id } = response
  // An unchanged `after_id` passes, but a lower one fails: after 40, 40 is valid and 39 isn't.
  const isValid =
    Number(thread_id) === threadId &&
    Array.isArray(messages) &&
    Number.isSafeInteger(after_id) &&
    Number(after_id) >= previousResultId
  if (!isValid) throw new Error('The response is invalid.')
  const parsedMessages = messages.map((message: unknown) =>
    readEmailReviewMessage(message, threadId, Number(after_id)),
  )
  // For a repeated ID, the Map keeps the last message at the first one's position.
  return {
    messages: [...new Map(parsedMessages.map((message) => [message.id, message])).values()],
    lastResultId: Number(after_id),
    isActive: Number(response['active_count']) > 0,
    hasMore: response['has_more'] === true,
  }
}

function readEmailReviewMessage(
  entry: unknown,
  threadId: number,
  maxMessageId: number,
): HistoryMessage {
  // An entry that isn't an object becomes empty, so it fails the checks below.
  const { id, thread_id, role, run_uuid, content, created_at } = isObjectWithFields(entry)
    ? entry
    : {}
  const hasValidId = Number.isSafeInteger(id) && Number(id) > 0 && Number(id) <= maxMessageId
  const areTexts = [run_uuid, content, created_at].every((text) => typeof text === 'string')
  if (!hasValidId || !areTexts || thread_id !== threadId || role !== 'assistant')
    throw new Error('The response is invalid.')
  return {
    id: Number(id),
    role: 'assistant',
    message: String(content),
    created_at: String(created_at),
  }
}
