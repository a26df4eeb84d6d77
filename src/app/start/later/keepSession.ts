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
  let lastCheckAt = Date.now()
  let signedInAt = lastCheckAt
  let wasRejected = false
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
      handleAcceptedRequest(endedAt)
    } catch (error) {
      if (isSignedOutError(error)) {
        wasRejected = true
        handleExpiredSession()
      } else {
        // The connection may not be back yet. Forget this check, so that the next one starts as soon
        // as the user returns.
        lastCheckAt = 0
      }
    }
  }

  /** `endedAt` is a time in seconds. It ends all sessions that began before. */
  function handleAcceptedRequest(endedAt: unknown) {
    // If the service accepts requests again, the user has signed in again elsewhere.
    if (wasRejected) signedInAt = Date.now()
    wasRejected = false
    const hasEnded = Number(endedAt) * 1000 > getServiceTime(signedInAt)
    if (!hasEnded) {
      emitAppEvent('quorvin:signed-in')
    } else if (endedAt === lastReportedEnd) {
      // The user already knows, and has stayed because of unsaved input. Don't ask again.
      goToSignInIfNothingUnsaved()
    } else {
      lastReportedEnd = endedAt
      handleExpiredSession()
    }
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
