import type { Job } from '../../world/job.ts'
import type { World } from '../../world/world.ts'
import messages from '../chat/notifications.ts'
import type { ResearchRun } from './records.ts'

type About = Omit<Partial<ResearchRun>, 'id' | 'kind'>

/** Research that runs in the background, and how the user is notified of its end. */
export default function marketRuns(world: World) {
  const works: { run: ResearchRun; job: Job }[] = []
  const notifications = { email_enabled: true, push_enabled: false, waterfall_enabled: true }
  world.on('GET /api/mi/notifications', () => notifications)
  world.on('POST /api/mi/notifications', ({ json }) => Object.assign(notifications, json()))
  world.on('GET /api/mi/runs', () => ({ runs: works.map(({ run }) => run).toReversed() }))

  const findRunningWork = (resource: number) =>
    works.filter(({ run, job }) => run.resource_id === resource && job.state === 'running')
  const finishRun = (run: ResearchRun, how: About) =>
    Object.assign(run, { finished_at: new Date().toISOString(), ...how })

  return {
    /** `work` does the research. The note that it returns is sent to the user. */
    begin(
      kind: string,
      ms: number,
      about: About,
      work: () => About & { note: string },
    ): ResearchRun {
      const run = { id: world.nextId(), kind, status: 'running', finished_at: null, ...about }
      const job = world.job(ms, () => {
        const made = work()
        finishRun(run, { status: 'complete', ...made })
        world.use(messages).notify(made.note)
      })
      works.push({ run, job })
      return run
    },
    /** The progress of the research on a list. */
    progressOf: (list: number) =>
      findRunningWork(list).find(({ run }) => run.kind === 'enrichment')?.job.progress,
    /** Ends the research on something that was deleted. */
    stop(resource: number) {
      for (const { run, job } of findRunningWork(resource)) {
        job.cancel()
        finishRun(run, { status: 'cancelled', note: 'It was deleted.' })
      }
    },
  }
}
