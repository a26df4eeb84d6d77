import { createHttpClient, isSignedOutError, RequestError } from '../../lib/http.ts'

/**
 * Sends the chat engine's requests. Users see fixed texts instead of the error messages, except
 * when the session has changed or their plan is used up.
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
