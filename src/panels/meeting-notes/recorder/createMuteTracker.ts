import { formatDateWithOptions } from '../../../lib/time.ts'

/** Time in milliseconds for which the microphone has to be muted before the user is warned. */
const NOTICED_AFTER_MS = 2000

const NO_SOUND =
  'Your microphone isn’t picking up any sound, so nothing is being recorded. If this continues, choose Stop and start a new meeting.'

/**
 * Warns while the microphone is muted, for example during a phone call. Afterwards, lists the
 * periods that weren't recorded.
 */
export function createMuteTracker(onWarning: (text: string | null) => void) {
  const silentPeriods: string[] = []
  let mutedSince: number | null = null
  let timer: ReturnType<typeof setTimeout> | undefined
  return {
    setMuted(isMuted: boolean) {
      clearTimeout(timer)
      if (isMuted) {
        mutedSince ??= Date.now()
        timer = setTimeout(() => onWarning(NO_SOUND), NOTICED_AFTER_MS)
        return
      }
      // Calculate how long the microphone was muted instead of relying on the timer, which doesn't
      // run while the page is suspended, for example during a phone call.
      if (mutedSince !== null && Date.now() - mutedSince >= NOTICED_AFTER_MS)
        silentPeriods.push(formatPeriodUntilNow(mutedSince))
      mutedSince = null
      onWarning(
        silentPeriods.length > 0 ? `Nothing was recorded ${silentPeriods.join(', and ')}.` : null,
      )
    },
    end: () => clearTimeout(timer),
  }
}

function formatPeriodUntilNow(since: number): string {
  const [from, to] = [since, Date.now()].map((time) =>
    formatDateWithOptions(new Date(time), { hour: 'numeric', minute: '2-digit' }),
  )
  return from === to ? `at ${from}` : `from ${from} to ${to}`
}
