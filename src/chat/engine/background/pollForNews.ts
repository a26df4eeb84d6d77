import { startPoll } from '../../../lib/poll.ts'
import type { Conversation } from '../conversation.ts'
import { openVisit } from '../findOpenThread.ts'
import { whileSame } from '../../../lib/whileSame.ts'

/** The open conversation, at one look of the shared poll. */
export interface CheckContext {
  threadId: number
  /** Ends with the visit. */
  signal: AbortSignal
  /** Its messages have just been loaded. */
  isFirst: boolean
}

/** Asks for news of one sort, or does nothing while none is expected. */
export type NewsCheck = (context: CheckContext) => Promise<void>

/** The one poll for all that may come into the open conversation. A failed look is repeated. */
export function pollForNews(conversation: Conversation, checks: readonly NewsCheck[]): () => void {
  return whileSame(
    [conversation],
    () => openVisit(conversation),
    () => {
      let isFirst = true
      return startPoll(
        async (signal) => {
          const { threadId } = conversation.getState()
          if (!threadId) return
          const context = { threadId, signal, isFirst }
          isFirst = false
          await Promise.allSettled(checks.map((check) => check(context)))
        },
        { everyMs: 5000 },
      )
    },
  )
}
