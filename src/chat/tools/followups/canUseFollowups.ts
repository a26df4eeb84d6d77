import { getSession } from '../../../lib/session.ts'
import type { ChatStore } from '../../engine/contract.ts'
import { findOpenThread } from '../../engine/findOpenThread.ts'
import { isSharedThread } from '../../engine/threads/threads.ts'

/**
 * Whether the user can send follow-ups in this conversation. In shared conversations, people can't
 * add to each other's requests.
 */
export function canUseFollowups(chat: ChatStore): boolean {
  const { project, newThreadDestination } = chat.getState()
  const thread = findOpenThread(chat)
  const isSignedIn = Number(getSession().user?.id) > 0
  const isOnlyUser =
    !project &&
    !newThreadDestination.projectId &&
    !isSharedThread(thread) &&
    thread?.is_owner !== false
  return isSignedIn && isOnlyUser
}
