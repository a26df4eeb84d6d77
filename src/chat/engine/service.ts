import { createClient, isSignedOut, RequestError } from '../../lib/http.ts'

/**
 * Sends the engine's requests. Instead of its errors, users see fixed messages, unless their plan
 * is used up.
 */
export const sendRequest = createClient({ fallback: (status) => `HTTP ${status}` })

/**
 * Returns the fixed message, unless the user is signed out or has changed. In this case, the error
 * itself says what to do.
 */
export const getSessionErrorMessage = (error: unknown, fallback: string): string =>
  error instanceof RequestError && (error.kind === 'otherUser' || isSignedOut(error))
    ? error.message
    : fallback
