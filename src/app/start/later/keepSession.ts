import { handleExpiredSession, goToSignInIfNothingUnsaved } from '../../../kit/context/index.ts'
import { emitAppEvent, onAppEvent } from '../../../lib/events.ts'
import { createHttpClient, isSignedOutError } from '../../../lib/http.ts'
import { pollUntilStopped } from '../../../lib/poll.ts'
import { getServiceTime } from '../../../lib/serviceClock.ts'
import { syncLogoutFromOtherTabs } from '../../dialogs/logOut.ts'
import type { Step } from '../steps.ts'

const request = createHttpClient({ fallbackMessage: 'The session could not be checked.' })

const EVERY_MS = 60_000

/**
 * Checks every minute whether the user is still signed in, because the service can end sessions. If
 * the session has ended, opens the sign-in page. Users with unsaved input can stay on the page, and
 * are reminded every minute as long as the service rejects their requests.
 */
export const keepSession: Step = () => {
  /** When the last check started, or 0 if it has failed. */
  let lastCheckAt = Date.now()
  /**
   * Since when the service has accepted requests. Null while it rejects them because the user is
   * signed out.
   */
  let signedInAt: number | null = Date.now()
  /** The latest session end that the user was told about. */
  let lastReportedEnd: unknown

  async function checkSession(signal?: AbortSignal) {
    lastCheckAt = Date.now()
    try {
      const { kick_at: endedAt } = await request('/api/heartbeat', {
        signal,
        timeoutMs: 30_000,
        // Don't use a cached response, because the service's current time is read from it.
        cache: 'no-store',
      })
      // If the service accepts requests again, the user has signed in again elsewhere.
      signedInAt ??= Date.now()
      // `endedAt` is a time in seconds. It ends all sessions that began before.
      const hasEnded = Number(endedAt) * 1000 > getServiceTime(signedInAt)
      if (hasEnded) handleSessionEnd(endedAt)
      else emitAppEvent('quorvin:signed-in')
    } catch (error) {
      if (isSignedOutError(error)) {
        signedInAt = null
        handleExpiredSession()
      } else {
        // The connection may not be back yet. Check again as soon as the user returns.
        lastCheckAt = 0
      }
    }
  }

  function handleSessionEnd(endedAt: unknown) {
    // If the user has stayed because of unsaved input, don't ask again every minute.
    if (endedAt === lastReportedEnd) return goToSignInIfNothingUnsaved()
    lastReportedEnd = endedAt
    handleExpiredSession()
  }

  return [
    pollUntilStopped(checkSession, { everyMs: EVERY_MS, firstRun: 'later', whenHidden: 'run' }),
    // Check as soon as the user returns, because the poll doesn't run while the computer sleeps.
    onAppEvent('quorvin:user-returned', () => {
      if (Date.now() - lastCheckAt > EVERY_MS) void checkSession()
    }),
    syncLogoutFromOtherTabs(),
  ]
}
