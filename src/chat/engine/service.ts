import { createHttpClient, isSignedOutError, RequestError } from '../../lib/http.ts'

/**
 * Sends the chat engine's requests. Its error messages are only for logs: users see fixed texts
 * instead, unless their plan is used up.
 */
export const sendRequest = createHttpClient({ fallback: (status) => `HTTP ${status}` })

/**
 * Returns the text to display for an error. This is `fallback`, unless the user has signed out or a
 * different user has signed in: the error's own message then says what to do.
 */
export const getSessionErrorMessage = (error: unknown, fallback: string): string =>
  error instanceof RequestError && (error.kind === 'otherUser' || isSignedOutError(error))
    ? error.message
    : fallback
