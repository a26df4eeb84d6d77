import { RequestError } from '../../../lib/http.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { createUuid } from '../../../lib/ids.ts'
import { isRequestOutcomeUnknown } from '../../../lib/retryIds.ts'
import type { FollowupsCore } from './createFollowupsCore.ts'
import { postFollowup, type Followup } from './requests.ts'
import { isFollowupListed } from './unconfirmedFollowup.ts'

const MAX_FOLLOWUP_LENGTH = 5000

/**
 * What the service did with a follow-up. Unknown if its response was lost, or if the user has
 * discarded it in the meantime.
 */
type Outcome = 'accepted' | 'rejected' | 'unknown'

/**
 * Sends follow-ups, and makes sure that each is delivered once. If the response is lost, the
 * follow-up stays unconfirmed, and is resent with the same ID.
 */
export function createFollowupSender(core: FollowupsCore, refreshRuns: () => Promise<void>) {
  const { runTracker, unconfirmedFollowup, getOpenThreadId, getState, updateState } = core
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

  /**
   * Sends a follow-up. A list of runs can confirm it before its own response arrives:
   *
   * 1. The user sends "Use blue".
   * 2. A list of runs contains "Use blue", which confirms it.
   * 3. The user sends "Add a logo", which is now the unconfirmed follow-up.
   * 4. The response for "Use blue" arrives. It must not change the state of "Add a logo".
   */
  async function deliverFollowup(followup: Followup): Promise<Outcome> {
    const threadId = getOpenThreadId()
    let outcome: Outcome
    unconfirmedFollowup.startPosting(followup)
    try {
      const { runs } = await postFollowup(followup)
      if (unconfirmedFollowup.get() === followup) unconfirmedFollowup.confirm(followup)
      if (threadId === getOpenThreadId()) core.mergeRuns(runs)
      void refreshRuns()
      outcome = 'accepted'
    } catch (error) {
      outcome = handleFailedDelivery(followup, error)
    }
    const latestFollowup = unconfirmedFollowup.get()
    const isSendingNext = latestFollowup !== null && latestFollowup !== followup
    if (!isSendingNext) updateState({ isPosting: false })
    return outcome
  }

  function handleFailedDelivery(followup: Followup, error: unknown): Outcome {
    const wasConfirmedOrDiscarded = unconfirmedFollowup.get() !== followup
    if (wasConfirmedOrDiscarded)
      return isFollowupListed(followup, getState().runs) ? 'accepted' : 'unknown'
    const isRejected = isPermanentRejection(error)
    // Otherwise, it stays unconfirmed, so that it can be resent.
    if (isRejected) unconfirmedFollowup.discard()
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

  return {
    send,
    resendUnconfirmedFollowup,
    discardUnconfirmedFollowup: unconfirmedFollowup.discard,
  }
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
