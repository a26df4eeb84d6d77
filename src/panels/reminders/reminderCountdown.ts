export interface Countdown {
  text: string
  tone: 'due' | 'soon' | 'today' | 'later'
}

/** Durations in seconds. */
const HOUR = 3600
const DAY = 24 * HOUR

/** Returns how much time is left until `time`. Both times are in milliseconds. */
export function reminderCountdown(time: number, now: number): Countdown {
  const seconds = Math.floor((time - now) / 1000)
  const minutes = Math.floor(seconds / 60)
  const hours = Math.floor(seconds / HOUR)
  const days = Math.floor(seconds / DAY)
  if (seconds <= 0) return { text: 'Due', tone: 'due' }
  if (seconds < HOUR) return { text: `${minutes}m ${seconds % 60}s`, tone: 'soon' }
  if (seconds < DAY) return { text: `${hours}h ${minutes % 60}m`, tone: 'today' }
  return { text: `${days}d ${hours % 24}h`, tone: 'later' }
}
