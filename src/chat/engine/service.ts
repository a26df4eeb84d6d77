import { createHttpClient, isSignedOutError, RequestError } from '../../lib/http.ts'

/**
 * Sends the chat engine's requests. Users don't see the error message `HTTP 500`: callers replace it
 * with a text of their own, for example with `getSessionErrorMessage`.
 */
export const sendRequest = createHttpClient({ fallbackMessage: (status) => `HTTP ${status}` })

/**
 * Returns the text to display for an error. This is `fallback`, unless the user has signed out or a
 * different user has signed in: the error's own message then says what to do.
 */
export const getSessionErrorMessage = (error: unknown, fallback: string): string =>
  error instanceof RequestError && (error.kind === 'otherUser' || isSignedOutError(error))
    ? error.message
    : fallback
