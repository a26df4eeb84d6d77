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
  let signedInAt = Date.now()
  let askedAt = signedInAt
  let isSignedOutNow = false
  let lastReportedEnd: unknown
  const checkSession = async (signal?: AbortSignal) => {
    askedAt = Date.now()
    try {
      const { kick_at: endedAt } = await request('/api/heartbeat', {
        signal,
        timeoutMs: 30_000,
        // Don't use a cached response, because the service's current time is read from it.
        cache: 'no-store',
      })
      // If the service accepts requests again, the user has signed in again elsewhere.
      if (isSignedOutNow) signedInAt = Date.now()
      isSignedOutNow = false
      // `kick_at` is a time in seconds. It ends all sessions that began before.
      const hasEnded = Number(endedAt) * 1000 > getServiceTime(signedInAt)
      if (!hasEnded) emitAppEvent('quorvin:signed-in')
      else if (endedAt === lastReportedEnd) goToSignInIfNothingUnsaved()
      else {
        lastReportedEnd = endedAt
        handleExpiredSession()
      }
    } catch (error) {
      // If the check failed because the connection isn't back yet, check again the next time the
      // user returns.
      if (!isSignedOutError(error)) askedAt = 0
      else {
        isSignedOutNow = true
        handleExpiredSession()
      }
    }
  }
  return [
    pollUntilStopped(checkSession, { everyMs: EVERY_MS, firstRun: 'later', whenHidden: 'run' }),
    // Check as soon as the user returns, because the poll doesn't run while the computer sleeps.
    onAppEvent('quorvin:user-returned', () => {
      if (Date.now() - askedAt > EVERY_MS) void checkSession()
    }),
    syncLogoutFromOtherTabs(),
  ]
}
