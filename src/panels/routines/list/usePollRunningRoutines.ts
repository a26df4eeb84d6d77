import { use, useCallback, useEffect, useRef, useState } from 'react'
import { OpenContext } from '../../../kit/context/index.ts'
import { useStableCallback, type Loaded } from '../../../kit/data/index.ts'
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
  const reloadListIfOutdated = useReloadIfOutdated(list, shouldPoll)

  useEffect(() => {
    if (!shouldPoll || isPaused) return undefined
    let hasPolled = false
    let failuresInARow = 0
    return pollUntilStopped(
      async (signal) => {
        hasPolled = true
        try {
          await reloadListIfOutdated(signal)
          failuresInARow = 0
        } catch (failure) {
          failuresInARow++
          if (failuresInARow >= MAX_FAILURES) pause()
          throw failure
        }
      },
      { everyMs: () => (hasPolled ? POLL_MS : FIRST_POLL_MS), firstRun: 'later' },
    )
  }, [shouldPoll, isPaused, pause, reloadListIfOutdated])
}

/** Returns a function that checks the status of all runs, and reloads the list if it has changed. */
function useReloadIfOutdated(list: Loaded<RoutineList>, shouldPoll: boolean) {
  /**
   * The service's version of the status of all runs. It's kept while the polling is paused, to detect
   * changes in the meantime.
   */
  const lastVersion = useRef<string>(undefined)
  useEffect(() => {
    if (!shouldPoll) lastVersion.current = undefined
  }, [shouldPoll])

  return useStableCallback(async (signal: AbortSignal) => {
    const { ok, version_stamp, in_flight } = await loadRunningRoutineRuns(signal)
    if (!ok) return
    const hasChanged = lastVersion.current !== undefined && lastVersion.current !== version_stamp
    lastVersion.current = version_stamp
    // Also reload if no run is left. If the run ended before the first poll, there is no earlier
    // version to compare with.
    if (hasChanged || in_flight.length === 0) await list.reload()
  })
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
