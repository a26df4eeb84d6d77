import { startPoll } from '../../lib/poll.ts'
import type { Step, Stop } from './steps.ts'

/**
 * What nobody waits for stands in `later`, each step in a file of its own that is found by itself.
 * They come with one file behind the page's, which is asked for until it is there.
 */
export const startLater: Step = (app) => {
  const stops: Stop[] = [
    startPoll(
      async (signal) => {
        const { LATER } = await import('./later/index.ts')
        if (signal.aborted) return
        for (const stop of stops.splice(0)) stop()
        stops.push(...LATER.flatMap((step) => step(app) ?? []))
      },
      { everyMs: 10_000, whenHidden: 'run' },
    ),
  ]
  return () => stops.forEach((stop) => stop())
}
