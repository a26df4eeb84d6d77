import { getServiceTime } from '../../../lib/serviceClock.ts'
import { parseTimeFromService } from '../../../lib/time.ts'
import type { ChatMessage } from '../records.ts'

/** Maximum time that the service works on an answer. */
export const MAX_WORK_MS = 15 * 60_000

/**
 * Whether a recent question has no answer yet. The service may still be working on it, or may have
 * answered while the page was closed.
 */
export function isRecentQuestionUnanswered(
  { role, clientRequestId, locallySubmittedAt, created_at }: ChatMessage,
  messages: readonly ChatMessage[],
): boolean {
  if (role !== 'user' || !clientRequestId || locallySubmittedAt) return false
  const askedAt = parseTimeFromService(created_at)?.getTime() ?? 0
  const isAnswerToRequest = (other: ChatMessage) =>
    other.role === 'assistant' && other.clientRequestId === clientRequestId
  return getServiceTime() - askedAt < MAX_WORK_MS && !messages.some(isAnswerToRequest)
}
