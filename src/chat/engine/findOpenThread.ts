import type { ChatState } from './contract.ts'
import type { Conversation } from './conversation.ts'
import { GONE } from './localMessage.ts'
import type { ChatThread } from './records.ts'

/** Names one visit of a stored conversation whose messages are there; null at all other times. */
export function openVisit({ getState }: Conversation): string | null {
  const { threadId, visit, historyLoading, messages } = getState()
  const isThere = threadId && !historyLoading && messages.at(-1)?.id !== GONE
  return isThere ? `${visit}:${threadId}` : null
}

/** A project's conversations aren't all in the user's own list: `listedThread` is from its own. */
export function findOpenThread({
  getState,
  threads,
  listedThread,
}: Pick<Conversation, 'getState' | 'threads'> & Partial<Pick<Conversation, 'listedThread'>>):
  | ChatThread
  | undefined {
  const { threadId } = getState()
  return threads.getState().threads.find(({ id }) => id === threadId) ?? listedThread ?? undefined
}

/** Waits for a moment in the open conversation; false when the user leaves it, even right then. */
export async function waitFor(
  conversation: Conversation,
  hasCome: (state: ChatState) => boolean,
): Promise<boolean> {
  const isCurrent = conversation.captureVisit()
  await new Promise<void>((done) => {
    const look = () => {
      if (isCurrent() && !hasCome(conversation.getState())) return
      stop()
      done()
    }
    const stop = conversation.subscribe(look)
    look()
  })
  return isCurrent()
}
