import { getSession } from '../../../lib/session.ts'
import { parseTimeFromService } from '../../../lib/time.ts'
import { isRecentQuestionUnanswered, MAX_WORK_MS } from '../answer/isRecentQuestionUnanswered.ts'
import type { Conversation } from '../conversation.ts'
import { findOpenThread } from '../findOpenThread.ts'
import type { ChatMessage } from '../records.ts'

/**
 * Whether other people may write in the open conversation, so that it has to be checked for new
 * messages. This includes projects: their members also get messages in realtime, but that
 * connection may be down.
 */
export function canOthersWriteInThread(conversation: Conversation): boolean {
  const thread = findOpenThread(conversation)
  if (!thread?.project_id)
    return thread?.share_kind === 'direct' || thread?.has_collaborators === true
  const { members = [] } = conversation.getState().project ?? {}
  const hasOthers = members.some(({ id }) => id !== getSession().user?.id)
  return hasOthers || thread.is_owner === false
}

/**
 * Whether the service may still add an answer that this page no longer waits for, for example
 * because it was reloaded.
 */
export function canAnswerStillArrive({ getState }: Conversation): boolean {
  const { messages } = getState()
  // Check all messages, because the last one may have been rejected.
  return messages.some(
    (message) =>
      canFailedAnswerStillArrive(message) || isRecentQuestionUnanswered(message, messages),
  )
}

function canFailedAnswerStillArrive({
  hasFailed,
  willNeverBeAnswered,
  storedId,
  created_at,
}: ChatMessage): boolean {
  if (!hasFailed || willNeverBeAnswered || storedId) return false
  const askedAt = parseTimeFromService(created_at)?.getTime() ?? 0
  return Date.now() - askedAt < MAX_WORK_MS
}
