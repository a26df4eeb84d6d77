import type { ChatState } from './contract.ts'
import type { Conversation } from './conversation.ts'
import { GONE_MESSAGE_ID } from './localMessage.ts'
import type { ChatThread } from './records.ts'

/**
 * Returns a key for the current visit to the open conversation. Null while its messages are
 * loading, if the conversation is new and not stored yet, or if it was deleted or is no longer
 * shared.
 */
export function getLoadedThreadVisitKey({ getState }: Conversation): string | null {
  const { threadId, visitCount, historyLoading, messages } = getState()
  const isLoaded = threadId && !historyLoading && messages.at(-1)?.id !== GONE_MESSAGE_ID
  return isLoaded ? `${visitCount}:${threadId}` : null
}

/**
 * Finds the list entry of the open conversation. The user's own list doesn't include all
 * conversations of projects, so `openedListEntry` is used for the others.
 */
export function findOpenThread({
  getState,
  threads,
  openedListEntry,
}: Pick<Conversation, 'getState' | 'threads'> & Partial<Pick<Conversation, 'openedListEntry'>>):
  | ChatThread
  | undefined {
  const { threadId } = getState()
  return (
    threads.getState().threads.find(({ id }) => id === threadId) ?? openedListEntry ?? undefined
  )
}

/** Waits until the open conversation meets the condition. Returns false if the user has left it. */
export async function waitForChatState(
  conversation: Conversation,
  isReached: (state: ChatState) => boolean,
): Promise<boolean> {
  const isCurrent = conversation.createVisitCheck()
  await new Promise<void>((done) => {
    const resolveIfStateReachedOrUserLeft = () => {
      if (isCurrent() && !isReached(conversation.getState())) return
      stop()
      done()
    }
    const stop = conversation.subscribe(resolveIfStateReachedOrUserLeft)
    resolveIfStateReachedOrUserLeft()
  })
  return isCurrent()
}
