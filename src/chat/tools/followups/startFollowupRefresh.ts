import { restartOnValueChange } from '../../../lib/restartOnValueChange.ts'
import type { ChatStore } from '../../engine/contract.ts'
import { canUseFollowups } from './canUseFollowups.ts'
import { startRunPolling } from './startRunPolling.ts'

/** What the refresh needs of the followups store. */
interface RefreshContext {
  /** Updates the fields that depend on the open conversation. */
  updateDerivedFields(): void
  refreshRuns(): Promise<void>
  isRunUpdateExpected(): boolean
  reloadHistoryIfNeeded(): void
  /** Called when the user leaves a conversation. */
  clearRuns(): void
}

/**
 * Keeps the follow-ups of the open conversation up to date. Returns a function that stops this.
 */
export function startFollowupRefresh(
  chat: ChatStore,
  {
    updateDerivedFields,
    refreshRuns,
    isRunUpdateExpected,
    reloadHistoryIfNeeded,
    clearRuns,
  }: RefreshContext,
): () => void {
  const { threads } = chat
  const getThreadKey = () => (canUseFollowups(chat) ? (chat.getState().threadId ?? 'new') : null)
  const pollRuns = () => {
    const stopPolling = startRunPolling({
      refresh: refreshRuns,
      isUpdateExpected: isRunUpdateExpected,
    })
    return () => {
      stopPolling()
      clearRuns()
    }
  }
  const getSendingKey = () => (chat.getState().isSending ? 'sending' : null)
  // The returned function is called when the answer is complete. Most runs end with their answer.
  const refreshWhenSendingEnds = () => () => void refreshRuns()
  const cleanups = [
    chat.subscribe(updateDerivedFields),
    threads.subscribe(updateDerivedFields),
    restartOnValueChange([chat, threads], getThreadKey, pollRuns),
    restartOnValueChange([chat], getSendingKey, refreshWhenSendingEnds),
    chat.subscribe(reloadHistoryIfNeeded),
  ]
  return () => {
    for (const stop of cleanups) stop()
  }
}
