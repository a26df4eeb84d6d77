import type { App } from '../state/app.ts'
import { openInitialConversation } from './openInitialConversation.ts'
import { STEPS, type Stop } from './steps.ts'

/** Show the page after this time even if a request still hangs. */
const MAX_WAIT_MS = 10_000

/**
 * Starts all background tasks of the app. Calls `onReady` once there is a conversation to show, or
 * after `MAX_WAIT_MS`.
 */
export function startApp(app: App, onReady: () => void): Stop {
  // The page can't be shown without the list of conversations, so request it first.
  void app.chat.threads.load()
  const stopSteps = STEPS.flatMap((step) => step(app) ?? [])
  const readyTimeout = setTimeout(onReady, MAX_WAIT_MS)
  let isStopped = false
  void openInitialConversation(app).finally(() => {
    clearTimeout(readyTimeout)
    if (!isStopped) onReady()
  })
  return () => {
    isStopped = true
    clearTimeout(readyTimeout)
    for (const stop of stopSteps.toReversed()) stop()
  }
}
