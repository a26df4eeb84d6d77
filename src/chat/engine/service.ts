import { createClient, isSignedOut, RequestError } from '../../lib/http.ts'

/** How the engine speaks to the service. Its failures end in fixed sentences, unless a plan is used up. */
export const service = createClient({ fallback: (status) => `HTTP ${status}` })

/** That sentence, unless the session isn't the user's any more: only the failure's own tells what to do then. */
export const sentenceFor = (failure: unknown, fixed: string): string =>
  failure instanceof RequestError && (failure.kind === 'otherUser' || isSignedOut(failure))
    ? failure.message
    : fixed
