import { formatDate } from '../../../lib/time.ts'

/** Shorter interruptions are ignored. */
const NOTICED_AFTER_MS = 2000

const NO_SOUND =
  'There’s no sound from the microphone, so nothing is being recorded. If this continues, press Stop and start a new meeting.'

/**
 * Warns when a recording has no sound, for example during a phone call, and then lists what is
 * missing.
 */
export function createSilence(tell: (text: string | null) => void) {
  const missing: string[] = []
  let since: number | null = null
  let timer: ReturnType<typeof setTimeout> | undefined
  return {
    follow(isMuted: boolean) {
      clearTimeout(timer)
      if (isMuted) {
        since ??= Date.now()
        timer = setTimeout(() => tell(NO_SOUND), NOTICED_AFTER_MS)
        return
      }
      // Check the time as well: if the page was suspended during the call, the timer didn't run.
      if (since !== null && Date.now() - since >= NOTICED_AFTER_MS) missing.push(span(since))
      since = null
      tell(missing.length > 0 ? `Nothing was recorded ${missing.join(', and ')}.` : null)
    },
    end: () => clearTimeout(timer),
  }
}

function span(since: number): string {
  const [from, to] = [since, Date.now()].map((time) =>
    formatDate(new Date(time), { hour: 'numeric', minute: '2-digit' }),
  )
  return from === to ? `at ${from}` : `from ${from} to ${to}`
}
