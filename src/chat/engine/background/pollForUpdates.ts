import { pollUntilStopped } from '../../../lib/poll.ts'
import type { Conversation } from '../conversation.ts'
import { getLoadedThreadVisitKey } from '../findOpenThread.ts'
import { restartOnValueChange } from '../../../lib/restartOnValueChange.ts'

/** Context of one check for updates in the open conversation. */
export interface CheckContext {
  threadId: number
  /** Aborted when the user leaves the conversation. */
  signal: AbortSignal
  /**
   * Whether this is the first check after the conversation was opened. Its messages have just been
   * loaded.
   */
  isFirst: boolean
}

/** Checks for one type of update of the open conversation, or does nothing if none is expected. */
export type UpdateCheck = (context: CheckContext) => Promise<void>

/**
 * Runs all checks for updates of the open conversation every 5 seconds. A check that has failed
 * runs again the next time.
 */
export function pollForUpdates(
  conversation: Conversation,
  checks: readonly UpdateCheck[],
): () => void {
  return restartOnValueChange(
    [conversation],
    () => getLoadedThreadVisitKey(conversation),
    () => {
      let isFirst = true
      return pollUntilStopped(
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
