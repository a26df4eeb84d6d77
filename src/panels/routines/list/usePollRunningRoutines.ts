import { use, useEffect, useEffectEvent, useRef, useState } from 'react'
import { OpenContext } from '../../../kit/context/index.ts'
import type { Loaded } from '../../../kit/data/index.ts'
import { pollUntilStopped } from '../../../lib/poll.ts'
import type { RoutineList } from '../routines.ts'
import { loadRunningRoutineRuns } from '../runRequests.ts'

const FIRST_POLL_MS = 1000
const POLL_MS = 5000
const MAX_FAILURES = 3

/**
 * Polls the status of routine runs while one is in progress. Reloads the whole list of routines
 * only when a status has changed.
 */
export function usePollRunningRoutines(isRunning: boolean, list: Loaded<RoutineList>): void {
  const shouldPoll = use(OpenContext) && isRunning
  const reloadList = useEffectEvent(() => list.reload())
  const lastVersion = useRef<string>(undefined)
  /**
   * Whether polling has stopped, because several requests in a row have failed. It resumes when the
   * user returns to the page or the list is reloaded.
   */
  const [isPaused, setPaused] = useState(false)
  if (isPaused && list.refreshing) setPaused(false)

  useEffect(() => {
    if (!shouldPoll) lastVersion.current = undefined
  }, [shouldPoll])
  useEffect(() => {
    if (!shouldPoll || isPaused) return undefined
    let failures = 0
    let hasPolled = false
    const stop = pollUntilStopped(
      async (signal) => {
        hasPolled = true
        try {
          const { ok, version_stamp, in_flight } = await loadRunningRoutineRuns(signal)
          failures = 0
          if (!ok) return
          const hasChanged =
            lastVersion.current !== undefined && lastVersion.current !== version_stamp
          lastVersion.current = version_stamp
          // Also reload if no run is left. If the run ended before the first poll, there is no
          // earlier version to compare with.
          if (hasChanged || in_flight.length === 0) await reloadList()
        } catch (failure) {
          if (++failures >= MAX_FAILURES) {
            stop()
            setPaused(true)
          }
          throw failure
        }
      },
      { everyMs: () => (hasPolled ? POLL_MS : FIRST_POLL_MS), firstRun: 'later' },
    )
    return stop
  }, [shouldPoll, isPaused])
  useEffect(() => {
    if (!isPaused) return undefined
    const resumePollingIfVisible = () => {
      if (!document.hidden) setPaused(false)
    }
    document.addEventListener('visibilitychange', resumePollingIfVisible)
    return () => document.removeEventListener('visibilitychange', resumePollingIfVisible)
  }, [isPaused])
}
