import { use, useCallback, useEffect, useEffectEvent, useRef, useState } from 'react'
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
  const { isPaused, pause } = usePollingPause(list.refreshing)
  const reloadList = useEffectEvent(() => list.reload())

  /**
   * The service's version of the status of all runs. It's kept during a pause, to detect changes in
   * the meantime.
   */
  const lastVersion = useRef<string>(undefined)
  useEffect(() => {
    if (!shouldPoll) lastVersion.current = undefined
  }, [shouldPoll])

  useEffect(() => {
    if (!shouldPoll || isPaused) return undefined
    let failures = 0
    let intervalMs = FIRST_POLL_MS

    async function reloadListIfOutdated(signal: AbortSignal) {
      const { ok, version_stamp, in_flight } = await loadRunningRoutineRuns(signal)
      failures = 0
      if (!ok) return
      const hasChanged = lastVersion.current !== undefined && lastVersion.current !== version_stamp
      lastVersion.current = version_stamp
      // Also reload if no run is left. If the run ended before the first poll, there is no earlier
      // version to compare with.
      if (hasChanged || in_flight.length === 0) await reloadList()
    }

    const stop = pollUntilStopped(
      async (signal) => {
        intervalMs = POLL_MS
        try {
          await reloadListIfOutdated(signal)
        } catch (failure) {
          failures++
          if (failures >= MAX_FAILURES) {
            stop()
            pause()
          }
          throw failure
        }
      },
      { everyMs: () => intervalMs, firstRun: 'later' },
    )
    return stop
  }, [shouldPoll, isPaused, pause])
}

/**
 * Lets a poll pause after repeated failures. It resumes when the user returns to the page or the
 * list is reloaded.
 */
function usePollingPause(isListReloading: boolean) {
  const [isPaused, setPaused] = useState(false)
  if (isPaused && isListReloading) setPaused(false)

  useEffect(() => {
    if (!isPaused) return undefined
    const resumeIfPageIsVisible = () => {
      if (!document.hidden) setPaused(false)
    }
    document.addEventListener('visibilitychange', resumeIfPageIsVisible)
    return () => document.removeEventListener('visibilitychange', resumeIfPageIsVisible)
  }, [isPaused])

  return { isPaused, pause: useCallback(() => setPaused(true), []) }
}
