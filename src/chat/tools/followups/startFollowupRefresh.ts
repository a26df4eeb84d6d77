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
  // A new conversation has no ID yet, but has to know whether the service allows follow-ups.
  const getThreadKey = () => (canUseFollowups(chat) ? (chat.getState().threadId ?? 'new') : null)
  const pollRunsOfOpenThread = () => {
    const stopPolling = startRunPolling({
      refresh: refreshRuns,
      isUpdateExpected: isRunUpdateExpected,
    })
    return () => {
      stopPolling()
      clearRuns()
    }
  }
  let { isSending } = chat.getState()
  /** Most runs end when sending ends. */
  const refreshRunsAfterSending = () => {
    const wasSending = isSending
    isSending = chat.getState().isSending
    if (wasSending && !isSending) void refreshRuns()
  }
  const cleanups = [
    // These have to be first, because they update `enabled`, which the others read.
    chat.subscribe(updateDerivedFields),
    threads.subscribe(updateDerivedFields),
    restartOnValueChange([chat, threads], getThreadKey, pollRunsOfOpenThread),
    chat.subscribe(refreshRunsAfterSending),
    chat.subscribe(reloadHistoryIfNeeded),
  ]
  return () => {
    for (const stop of cleanups) stop()
    // The message that is still being sent can't trigger the refresh anymore.
    if (isSending) void refreshRuns()
  }
}
