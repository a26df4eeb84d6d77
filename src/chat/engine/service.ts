import { createClient, isSignedOut, RequestError } from '../../lib/http.ts'

/** How the engine speaks to the service. Its failures end in fixed sentences, except for a plan that is used up. */
export const service = createClient({ fallback: (status) => `HTTP ${status}` })

/**
 * That sentence, unless the session has ended or somebody else has signed in since: only the failure's own
 * tells what to do then.
 */
export const sentenceFor = (failure: unknown, fixed: string): string =>
  failure instanceof RequestError && (failure.kind === 'otherUser' || isSignedOut(failure))
    ? failure.message
    : fixed
