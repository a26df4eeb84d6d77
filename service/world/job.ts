import { randomUUID } from 'node:crypto'
import { Refusal } from './refusal.ts'

/** Work that takes a while. How far it is follows from the time that has passed. */
export interface Job {
  readonly id: string
  readonly startedAt: number
  readonly state: 'running' | 'completed' | 'cancelled'
  /** From 0 to 1. */
  readonly progress: number
  cancel(): void
}

export type Jobs = ReturnType<typeof createJobs>

export function createJobs(onFailure: (error: unknown) => void) {
  const running = new Set<() => void>()
  let isHeld = false

  return {
    /** Calls `done` at the end, unless the job is cancelled. */
    start(ms: number, done: () => void): Job {
      const startedAt = Date.now()
      let endedAt = 0
      let state: Job['state'] = 'running'
      const end = (how: 'completed' | 'cancelled') => {
        if (state !== 'running') return
        state = how
        endedAt = Date.now()
        clearTimeout(timer)
        running.delete(finish)
        if (how === 'completed') attempt()
      }
      const attempt = () => {
        try {
          done()
        } catch (error) {
          // What it wanted to change may be gone by now.
          if (!(error instanceof Refusal)) onFailure(error)
        }
      }
      const finish = () => end('completed')
      const timer = isHeld ? undefined : setTimeout(finish, ms)
      running.add(finish)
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
        cancel: () => end('cancelled'),
      }
    },

    /** What begins from now on runs until `finishAll`, however slow a test's machine is. */
    hold() {
      isHeld = true
    },

    /** Completes all that is running, so that tests needn't wait. */
    finishAll() {
      for (const finish of running) finish()
    },
  }
}
