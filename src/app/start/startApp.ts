import type { App } from '../state/app.ts'
import { showConversation } from './showConversation.ts'
import { STEPS, type Stop } from './steps.ts'

/** A request that hangs must not keep the page blank for longer. */
const MAX_WAIT_MS = 10_000

/** Starts all that runs beside the page; `onReady` follows once there is a conversation to show. */
export function startApp(app: App, onReady: () => void): Stop {
  // The page waits for it: everything else begins behind it.
  void app.chat.threads.load()
  const stops = STEPS.flatMap((step) => step(app) ?? [])
  const giveUp = setTimeout(onReady, MAX_WAIT_MS)
  let isStopped = false
  void showConversation(app).finally(() => {
    clearTimeout(giveUp)
    if (!isStopped) onReady()
  })
  return () => {
    isStopped = true
    clearTimeout(giveUp)
    for (const stop of stops.toReversed()) stop()
  }
}
