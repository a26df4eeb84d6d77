import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import { createHttpClient, replaceErrorMessage } from '../../lib/http.ts'

/** Sends all requests about routines. */
export const request = createHttpClient({
  base: '/api/routines',
  errorMessageSources: ['error'],
  fallbackMessage: (status) => `Failed (HTTP ${status})`,
  sendsXhrHeader: true,
})

/** Options for requests that have only succeeded if the response contains `ok: true`. */
export const requireOk = { isSuccess: ({ ok }: Record<string, unknown>) => ok === true }

/**
 * Waits for `work`. If it fails, throws an error whose message also says what has failed: "Could
 * not cancel: …".
 */
export async function awaitWithErrorPrefix<Answer>(
  prefix: string,
  work: Promise<Answer>,
): Promise<Answer> {
  try {
    return await work
  } catch (failure) {
    throw replaceErrorMessage(failure, `${prefix}: ${getErrorMessage(failure)}`)
  }
}
