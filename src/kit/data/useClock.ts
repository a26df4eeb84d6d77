import { useMemo, useSyncExternalStore } from 'react'
import { listen } from '../../lib/events.ts'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'

/**
 * Something that changes with the time: `useClock(1000, (now) => formatElapsed((now - began) / 1000))`.
 * Today is `useClock(60_000, (now) => localDate(new Date(now)))`.
 * The component draws again only when what `read` gives has changed. With null it stands still.
 */
export function useClock<Reading>(everyMs: number | null, read: (now: number) => Reading): Reading {
  const clock = useMemo(() => startClock<Reading>(everyMs), [everyMs])
  return useSyncExternalStore(clock.follow, () => clock.look(read))
}

function startClock<Reading>(everyMs: number | null) {
  let now = Date.now()
  let shown: { reading: Reading } | undefined
  return {
    look(read: (now: number) => Reading): Reading {
      const reading = read(now)
      if (!shown || !sameJsonContent(shown.reading, reading)) shown = { reading }
      return shown.reading
    },
    follow(changed: () => void) {
      if (everyMs === null) return () => {}
      const look = () => {
        now = Date.now()
        changed()
      }
      const timer = setInterval(look, everyMs)
      // Timers rest while the computer does.
      const stopListening = listen('quorvin:user-returned', look)
      return () => {
        clearInterval(timer)
        stopListening()
      }
    },
  }
}
