import type { World } from '../../world/world.ts'
import type { ResearchRun } from './records.ts'

type About = Omit<Partial<ResearchRun>, 'id' | 'kind'>

/** The research that goes on by itself, and how the user hears of its end. */
export default function marketRuns(world: World) {
  const runs: ResearchRun[] = []
  const notifications = { email_enabled: true, push_enabled: false, waterfall_enabled: true }
  world.on('GET /api/mi/notifications', () => notifications)
  world.on('POST /api/mi/notifications', ({ json }) => Object.assign(notifications, json()))
  world.on('GET /api/mi/runs', () => ({ runs: runs.toReversed() }))

  const add = (kind: string, about: About): ResearchRun => {
    const run = { id: world.nextId(), kind, status: 'running', finished_at: null, ...about }
    runs.push(run)
    return run
  }
  return {
    add,
    find: (id: unknown) => runs.find((run) => String(run.id) === String(id)),
    /** `work` does what the run is for, and may say what it has made. */
    begin(kind: string, ms: number, about: About, work: () => About | void): ResearchRun {
      const run = add(kind, about)
      world.job(ms, () => {
        const made = work()
        const end = { status: 'complete', note: 'Finished.', finished_at: new Date().toISOString() }
        Object.assign(run, end, made)
      })
      return run
    },
  }
}
