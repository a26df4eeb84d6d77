import { RequestError } from '../../lib/http.ts'

const SESSION_EXPIRED = 'Your session has expired. Sign in again to load the dashboard.'

const ERROR_MESSAGES: Readonly<Record<number, string>> = {
  401: SESSION_EXPIRED,
  403: 'Dashboard access is unavailable. Check your account access before reloading.',
  // The session's CSRF token has expired.
  419: SESSION_EXPIRED,
}

/** Returns the message for a failed update of the dashboard. */
export function getDashboardErrorMessage(error: unknown): string {
  if (error instanceof RequestError && error.kind === 'otherUser') return error.message
  const status = error instanceof RequestError ? error.status : 0
  return (
    ERROR_MESSAGES[status] ??
    'Dashboard refresh is temporarily unavailable. Quorvin will retry automatically.'
  )
}
