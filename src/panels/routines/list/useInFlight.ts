import { use, useEffect, useEffectEvent, useRef, useState } from 'react'
import { OpenContext } from '../../../kit/context/index.ts'
import type { Loaded } from '../../../kit/data/index.ts'
import { startPoll } from '../../../lib/poll.ts'
import { loadInFlight, type RoutineList } from '../routines.ts'

const FIRST_MS = 1000
const NEXT_MS = 5000
const MAX_FAILURES = 3

/** While something runs: asks for news alone, and loads the list only when there are some. */
export function useInFlight(isRunning: boolean, list: Loaded<RoutineList>): void {
  const when = use(OpenContext) && isRunning
  const loadNews = useEffectEvent(() => list.reload())
  const stamp = useRef<string>(undefined)
  /** Too much has failed: it rests until the page is seen anew, or the list loads. */
  const [rests, setRests] = useState(false)
  if (rests && list.refreshing) setRests(false)

  useEffect(() => {
    if (!when) stamp.current = undefined
  }, [when])
  useEffect(() => {
    if (!when || rests) return undefined
    let failures = 0
    let hasAsked = false
    const stop = startPoll(
      async (signal) => {
        hasAsked = true
        try {
          const { ok, version_stamp, in_flight } = await loadInFlight(signal)
          failures = 0
          if (!ok) return
          const isNew = stamp.current !== undefined && stamp.current !== version_stamp
          stamp.current = version_stamp
          // What ended before the first look has left no trace but this: nothing runs any more.
          if (isNew || in_flight.length === 0) await loadNews()
        } catch (failure) {
          if (++failures >= MAX_FAILURES) {
            stop()
            setRests(true)
          }
          throw failure
        }
      },
      { everyMs: () => (hasAsked ? NEXT_MS : FIRST_MS), first: 'later' },
    )
    return stop
  }, [when, rests])
  useEffect(() => {
    if (!rests) return undefined
    const wake = () => {
      if (!document.hidden) setRests(false)
    }
    document.addEventListener('visibilitychange', wake)
    return () => document.removeEventListener('visibilitychange', wake)
  }, [rests])
}
