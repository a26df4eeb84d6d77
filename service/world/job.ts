import { randomUUID } from 'node:crypto'
import { Refusal } from './refusal.ts'

/** Simulated work that takes some time. Its progress is calculated from the elapsed time. */
export interface Job {
  readonly id: string
  readonly startedAt: number
  readonly state: 'running' | 'completed' | 'cancelled'
  /** Progress of the job, from 0 to 1. */
  readonly progress: number
  cancel(): void
}

export type Jobs = ReturnType<typeof createTimedJobRunner>

export function createTimedJobRunner(onFailure: (error: unknown) => void) {
  const running = new Set<() => void>()
  let isHeld = false

  return {
    /**
     * Starts a job that takes `ms` milliseconds. Calls `done` at the end, unless the job is
     * cancelled.
     */
    start(ms: number, done: () => void): Job {
      const startedAt = Date.now()
      let endedAt = 0
      let state: Job['state'] = 'running'
      const endJob = (outcome: 'completed' | 'cancelled') => {
        if (state !== 'running') return
        state = outcome
        endedAt = Date.now()
        clearTimeout(timer)
        running.delete(completeJob)
        if (outcome === 'completed') runDoneCallback()
      }
      const runDoneCallback = () => {
        try {
          done()
        } catch (error) {
          // Ignore the error if a job tries to change records that were deleted since it started.
          if (!(error instanceof Refusal)) onFailure(error)
        }
      }
      const completeJob = () => endJob('completed')
      const timer = isHeld ? undefined : setTimeout(completeJob, ms)
      running.add(completeJob)
      return {
        id: randomUUID(),
        startedAt,
        get state() {
          return state
        },
        get progress() {
          if (state === 'completed') return 1
          return Math.min(0.99, ((endedAt || Date.now()) - startedAt) / ms)
        },
        cancel: () => endJob('cancelled'),
      }
    },

    /**
     * Makes all jobs that start from now on run until `finishAll` is called, so that tests don't
     * depend on the speed of the machine.
     */
    holdNewJobs() {
      isHeld = true
    },

    /** Completes all running jobs, so that tests don't have to wait. */
    finishAll() {
      for (const finish of running) finish()
    },
  }
}
