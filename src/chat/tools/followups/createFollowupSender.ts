import { RequestError } from '../../../lib/http.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { createUuid } from '../../../lib/ids.ts'
import { isRequestOutcomeUnknown } from '../../../lib/retryIds.ts'
import type { FollowupState } from '../../engine/ports.ts'
import type { FollowupRunTracker } from './createFollowupRunTracker.ts'
import { postFollowup, type Followup } from './requests.ts'
import { isFollowupListed, type UnconfirmedFollowup } from './unconfirmedFollowup.ts'

const MAX_FOLLOWUP_LENGTH = 5000

/**
 * What the service did with a follow-up. Unknown if its response was lost, or if the user has
 * discarded it in the meantime.
 */
type Outcome = 'accepted' | 'rejected' | 'unknown'

/** What this file and `createRunActions.ts` need of the followups store. */
export interface FollowupsContext {
  runTracker: FollowupRunTracker
  unconfirmedFollowup: UnconfirmedFollowup
  getOpenThreadId(): number | null
  getState(): FollowupState
  updateState(change: Partial<FollowupState>): void
  /** Adds the runs from a response to the state. */
  mergeRuns(runs: unknown): void
  refreshRuns(): Promise<void>
}

/**
 * Sends follow-ups, and makes sure that each is delivered once. If the response is lost, the
 * follow-up stays unconfirmed, and is resent with the same ID.
 */
export function createFollowupSender({
  runTracker,
  unconfirmedFollowup,
  getOpenThreadId,
  getState,
  updateState,
  mergeRuns,
  refreshRuns,
}: FollowupsContext) {
  /** The outcome of the latest delivery, which may still be running. */
  let latestOutcome: Promise<Outcome> = Promise.resolve('unknown')

  async function send(text: string): Promise<boolean> {
    const { enabled, isPosting, runs } = getState()
    if (!enabled || isPosting) return false
    const run_id = runTracker.getCurrentRunId(runs)
    if (!run_id) {
      updateState({ error: TOO_EARLY })
      return false
    }
    if (text.length > MAX_FOLLOWUP_LENGTH) {
      updateState({ error: TOO_LONG })
      return false
    }
    latestOutcome = deliverFollowup({ run_id, client_id: getClientId(run_id, text), text })
    return (await latestOutcome) === 'accepted'
  }

  /**
   * Returns the ID to send a follow-up with. If it repeats the unconfirmed one, this is the same ID,
   * so that the service doesn't add it twice.
   */
  function getClientId(run_id: string, text: string): string {
    const unconfirmed = unconfirmedFollowup.get()
    const isRepeated = unconfirmed?.run_id === run_id && unconfirmed.text === text
    return isRepeated ? unconfirmed.client_id : createUuid()
  }

  /** Returns false if it's still unknown whether the service has accepted the follow-up. */
  async function resendUnconfirmedFollowup(): Promise<boolean> {
    const unconfirmed = unconfirmedFollowup.get()
    if (!unconfirmed) return true
    // If it's still being sent, wait for that instead of sending it twice.
    if (!getState().isPosting) latestOutcome = deliverFollowup(unconfirmed)
    const outcome = await latestOutcome
    if (outcome === 'unknown') return false
    // The composer now sends the rejected text again, so the user doesn't have to do anything.
    if (outcome === 'rejected') updateState({ error: '' })
    // Check whether the run has ended. If it has, the user's next text is sent as a new message
    // instead of a follow-up.
    await refreshRuns()
    return true
  }

  async function deliverFollowup(followup: Followup): Promise<Outcome> {
    const threadId = getOpenThreadId()
    // Before the response arrives, a list of runs can confirm the follow-up, or the user can discard
    // it. The user may then already be sending the next one.
    const isStillUnconfirmed = () => unconfirmedFollowup.get() === followup
    unconfirmedFollowup.set(followup, { isPosting: true, error: '' })
    try {
      const { runs } = await postFollowup(followup)
      if (isStillUnconfirmed()) unconfirmedFollowup.set(null, { deliveredText: followup.text })
      if (threadId === getOpenThreadId()) mergeRuns(runs)
      void refreshRuns()
      return 'accepted'
    } catch (error) {
      if (isStillUnconfirmed()) return handleFailedDelivery(followup, error)
      return isFollowupListed(followup, getState().runs) ? 'accepted' : 'unknown'
    } finally {
      const isSendingNext = unconfirmedFollowup.get() !== null && !isStillUnconfirmed()
      if (!isSendingNext) updateState({ isPosting: false })
    }
  }

  /** Displays the error. The follow-up stays unconfirmed, unless the service has rejected it. */
  function handleFailedDelivery(followup: Followup, error: unknown): Outcome {
    const isRejected = isPermanentRejection(error)
    if (isRejected) unconfirmedFollowup.set(null)
    updateState({ error: isRunUnknown(error, followup) ? TOO_EARLY : getErrorMessage(error) })
    return isRejected ? 'rejected' : 'unknown'
  }

  /**
   * Whether the service rejected the follow-up because it doesn't know the message yet to which the
   * follow-up belongs.
   */
  const isRunUnknown = (error: unknown, { run_id }: Followup) =>
    error instanceof RequestError &&
    error.status === 404 &&
    run_id === runTracker.getUnlistedLocalRunId(getState().runs)

  return { send, resendUnconfirmedFollowup }
}

/**
 * Whether the service has rejected the follow-up. False if it didn't respond properly or asked for
 * a sign-in.
 */
const isPermanentRejection = (error: unknown): boolean =>
  error instanceof RequestError &&
  !isRequestOutcomeUnknown(error) &&
  ![401, 408, 419, 429].includes(error.status)

const TOO_EARLY = 'Wait for the current request to start, then send your addition again.'
const TOO_LONG =
  'Keep each addition under 5,000 characters. Longer material can be sent after this response.'
