import type { Job } from '../../world/job.ts'
import type { World } from '../../world/world.ts'
import messages from '../chat/notifications.ts'
import type { ResearchRun } from './records.ts'

type RunDetails = Omit<Partial<ResearchRun>, 'id' | 'kind'>

/**
 * Endpoints for market research that runs in the background, and for how users are notified when it
 * ends.
 */
export default function marketRuns(world: World) {
  const startedRuns: { run: ResearchRun; job: Job }[] = []
  const notifications = { email_enabled: true, push_enabled: false, waterfall_enabled: true }
  world.on('GET /api/mi/notifications', () => notifications)
  world.on('POST /api/mi/notifications', ({ json }) => Object.assign(notifications, json()))
  world.on('GET /api/mi/runs', () => ({ runs: startedRuns.map(({ run }) => run).toReversed() }))

  const findActiveResearchRuns = (resourceId: number) =>
    startedRuns.filter(({ run, job }) => run.resource_id === resourceId && job.state === 'running')
  const finishResearchRun = (run: ResearchRun, result: RunDetails) =>
    Object.assign(run, { finished_at: new Date().toISOString(), ...result })

  return {
    /**
     * Starts research in the background. After `durationMs`, `work` is called. It returns the
     * result and the text of the notification.
     */
    startRun(
      kind: string,
      durationMs: number,
      details: RunDetails,
      work: () => RunDetails & { note: string },
    ): ResearchRun {
      const run = { id: world.nextId(), kind, status: 'running', finished_at: null, ...details }
      const job = world.job(durationMs, () => {
        const made = work()
        finishResearchRun(run, { status: 'complete', ...made })
        world.use(messages).notify(made.note)
      })
      startedRuns.push({ run, job })
      return run
    },
    /**
     * Returns the progress of the research on a list, from 0 to 1, or undefined if no research is
     * running.
     */
    getProgress: (list: number) =>
      findActiveResearchRuns(list).find(({ run }) => run.kind === 'enrichment')?.job.progress,
    /** Cancels the research on a record, because the record was deleted. */
    cancelRuns(resourceId: number) {
      for (const { run, job } of findActiveResearchRuns(resourceId)) {
        job.cancel()
        finishResearchRun(run, { status: 'cancelled', note: 'It was deleted.' })
      }
    },
  }
}
