import { RequestError } from '../../../lib/http.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { createUuid } from '../../../lib/ids.ts'
import { isRequestOutcomeUnknown } from '../../../lib/retryIds.ts'
import type { FollowupState } from '../../engine/ports.ts'
import type { FollowupRun } from '../../engine/records.ts'
import type { FollowupRunTracker } from './createFollowupRunTracker.ts'
import { postFollowup, type Followup } from './requests.ts'
import { storeOrRemoveUnconfirmedFollowup } from './unconfirmedFollowup.ts'

const MAX_FOLLOWUP_LENGTH = 5000

/**
 * What the service did with a follow-up. Unknown if its response was lost, or if the user has
 * discarded it in the meantime.
 */
type Outcome = 'accepted' | 'rejected' | 'unknown'

/** What the sender needs of the followups store. */
interface SenderContext {
  runTracker: FollowupRunTracker
  getOpenThreadId(): number | null
  getState(): FollowupState
  updateState(change: Partial<FollowupState>): void
  /** Adds the runs from a response to the state. */
  mergeRuns(runs: unknown): void
  refreshRuns(): Promise<void>
}

/**
 * Sends follow-ups, and makes sure that each is delivered once. A follow-up that was sent is
 * unconfirmed until one of these happens:
 *
 * - The service accepts it, or lists it as part of a run. Its text is then removed from the text
 *   field.
 * - The service rejects it.
 * - The user discards it, by changing or deleting its text.
 *
 * If the response is lost, the follow-up stays unconfirmed, and is resent with the same ID.
 * `lastFollowup` is one that was still unconfirmed when the page was reloaded.
 */
export function createFollowupSender(lastFollowup: Followup | null, context: SenderContext) {
  const { runTracker, getOpenThreadId, getState, updateState } = context
  let unconfirmedFollowup = lastFollowup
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
  const getClientId = (run_id: string, text: string) =>
    unconfirmedFollowup?.run_id === run_id && unconfirmedFollowup.text === text
      ? unconfirmedFollowup.client_id
      : createUuid()

  /** Returns false if it's still unknown whether the service has accepted the follow-up. */
  async function resendUnconfirmedFollowup(): Promise<boolean> {
    if (!unconfirmedFollowup) return true
    // If it's still being sent, wait for that instead of sending it twice.
    if (!getState().isPosting) latestOutcome = deliverFollowup(unconfirmedFollowup)
    const outcome = await latestOutcome
    if (outcome === 'unknown') return false
    if (outcome === 'rejected') updateState({ error: '' })
    // Check whether the run has ended. If it has, the user's next text is sent as a new message
    // instead of a follow-up.
    await context.refreshRuns()
    return true
  }

  async function deliverFollowup(followup: Followup): Promise<Outcome> {
    const threadId = getOpenThreadId()
    setUnconfirmedFollowup(followup, { isPosting: true, error: '' })
    try {
      const { runs } = await postFollowup(followup)
      if (unconfirmedFollowup === followup)
        setUnconfirmedFollowup(null, { deliveredText: followup.text })
      if (threadId === getOpenThreadId()) context.mergeRuns(runs)
      void context.refreshRuns()
      return 'accepted'
    } catch (error) {
      return handleDeliveryError(followup, error)
    } finally {
      // If the list of runs has confirmed this follow-up before its own response arrived, the user
      // may already be sending the next one. `isPosting` then belongs to that one.
      const isSendingNext = unconfirmedFollowup !== null && unconfirmedFollowup !== followup
      if (!isSendingNext) updateState({ isPosting: false })
    }
  }

  function handleDeliveryError(followup: Followup, error: unknown): Outcome {
    // Before the response arrived, the list of runs has confirmed the follow-up, or the user has
    // discarded it.
    if (unconfirmedFollowup !== followup)
      return isFollowupListed(followup, getState().runs) ? 'accepted' : 'unknown'
    const isRejected = isPermanentRejection(error)
    if (isRejected) setUnconfirmedFollowup(null)
    const isTooEarly = isRunNotRegisteredYet(error, followup)
    updateState({ error: isTooEarly ? TOO_EARLY : getErrorMessage(error) })
    return isRejected ? 'rejected' : 'unknown'
  }

  /**
   * Whether the service rejected the follow-up because it doesn't know the message yet to which the
   * follow-up belongs.
   */
  const isRunNotRegisteredYet = (error: unknown, { run_id }: Followup) =>
    error instanceof RequestError &&
    error.status === 404 &&
    run_id === runTracker.getUnlistedLocalRunId(getState().runs)

  /** Called with each list of runs, because the list can confirm a follow-up. */
  function markFollowupDeliveredIfListed(runs: readonly FollowupRun[]) {
    if (unconfirmedFollowup && isFollowupListed(unconfirmedFollowup, runs))
      setUnconfirmedFollowup(null, {
        deliveredText: unconfirmedFollowup.text,
        isPosting: false,
        error: '',
      })
  }

  function setUnconfirmedFollowup(followup: Followup | null, change: Partial<FollowupState> = {}) {
    unconfirmedFollowup = followup
    storeOrRemoveUnconfirmedFollowup(followup)
    updateState({ unconfirmedText: followup?.text ?? '', ...change })
  }

  return {
    send,
    resendUnconfirmedFollowup,
    discardUnconfirmedFollowup: () => setUnconfirmedFollowup(null),
    markFollowupDeliveredIfListed,
  }
}

const isFollowupListed = (followup: Followup, runs: readonly FollowupRun[]) =>
  runs.some(({ items }) => items.some(({ client_id }) => client_id === followup.client_id))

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
