import { pollUntilStopped } from '../../lib/poll.ts'
import type { Step, Stop } from './steps.ts'

/**
 * Starts everything that the page doesn't have to wait for. Each file in `later` exports one step
 * and is found automatically. They are loaded as one chunk, with a retry every ten seconds if that
 * fails.
 */
export const startNonUrgentSteps: Step = (app) => {
  const stopSteps: Stop[] = [
    pollUntilStopped(
      async (signal) => {
        const { LATER } = await import('./later/index.ts')
        if (signal.aborted) return
        for (const stop of stopSteps.splice(0)) stop()
        stopSteps.push(...LATER.flatMap((step) => step(app) ?? []))
      },
      { everyMs: 10_000, whenHidden: 'run' },
    ),
  ]
  return () => stopSteps.forEach((stop) => stop())
}
