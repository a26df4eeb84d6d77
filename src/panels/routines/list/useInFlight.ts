import { useEffect, useEffectEvent } from 'react'
import type { Loaded } from '../../../kit/data/index.ts'
import { startPoll } from '../../../lib/poll.ts'
import { loadInFlight, type RoutineList } from '../routines.ts'

const FIRST_MS = 1000
const NEXT_MS = 5000
const MOST_FAILURES = 3

/** While something runs: asks for news alone, and loads the list only when there are some. */
export function useInFlight(when: boolean, list: Loaded<RoutineList>): void {
  const reload = useEffectEvent(list.reload)
  useEffect(() => {
    if (!when) return undefined
    let stamp: string | undefined
    let failures = 0
    let hasAsked = false
    const stop = startPoll(
      async (signal) => {
        hasAsked = true
        try {
          const { ok, version_stamp, in_flight } = await loadInFlight(signal)
          failures = 0
          if (!ok) return
          const isNew = stamp !== undefined && stamp !== version_stamp
          stamp = version_stamp
          // What ended before the first look has left no trace but this: nothing runs any more.
          if (isNew || in_flight.length === 0) await reload()
        } catch (failure) {
          if (++failures >= MOST_FAILURES) stop()
          throw failure
        }
      },
      { everyMs: () => (hasAsked ? NEXT_MS : FIRST_MS), first: 'later' },
    )
    return stop
  }, [when])
}
