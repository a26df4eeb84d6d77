import { useMemo, useSyncExternalStore } from 'react'
import { onAppEvent } from '../../lib/events.ts'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'

/**
 * Returns a value that changes over time:
 * `useClock(1000, (now) => formatElapsed((now - began) / 1000))`. Today's date is
 * `useClock(60_000, (now) => formatLocalIsoDate(new Date(now)))`. The component only re-renders
 * when the value has changed. The clock stops if `everyMs` is null.
 */
export function useClock<Reading>(
  everyMs: number | null,
  getValueAtTime: (now: number) => Reading,
): Reading {
  const clock = useMemo(() => createClock<Reading>(everyMs), [everyMs])
  return useSyncExternalStore(clock.subscribe, () => clock.getReading(getValueAtTime))
}

function createClock<Reading>(everyMs: number | null) {
  let now = Date.now()
  let shown: { reading: Reading } | undefined
  return {
    getReading(read: (now: number) => Reading): Reading {
      const reading = read(now)
      if (!shown || !sameJsonContent(shown.reading, reading)) shown = { reading }
      return shown.reading
    },
    subscribe(onChange: () => void) {
      if (everyMs === null) return () => {}
      const updateTimeAndNotify = () => {
        now = Date.now()
        onChange()
      }
      const timer = setInterval(updateTimeAndNotify, everyMs)
      // Update when the user returns, because timers don't run while the computer sleeps.
      const stopListening = onAppEvent('quorvin:user-returned', updateTimeAndNotify)
      return () => {
        clearInterval(timer)
        stopListening()
      }
    },
  }
}
