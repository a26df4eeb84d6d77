import type { PanelContextTexts } from '../../../kit/context/index.ts'
import { isRateLimitError } from '../../../lib/http.ts'
import { retryTemporaryFailures, withUploadRetries } from '../../../lib/retryTemporaryFailures.ts'
import { StreamingAnswerText } from '../answer/answerText.ts'
import type { ThreadDestination, SendInput } from '../contract.ts'
import type { ActivityEntry, FileMetadata, ToolMeta } from '../records.ts'

/** How a turn (a message and its answer) has ended. */
export type TurnOutcome =
  | 'answered'
  /** The connection was lost, but the complete answer was in the history. */
  | 'recovered'
  /** No answer was found. The service may still have received the message, and answer it later. */
  | 'failed'
  /** The user has clicked "Stop". */
  | 'stopped'
  /** The user has sent another message before the answer was complete. */
  | 'superseded'
  /** The user has left the conversation before the answer was complete. */
  | 'left'

export const isAnswered = (outcome: TurnOutcome | null): boolean =>
  outcome === 'answered' || outcome === 'recovered'

/** Whether the user no longer waits for the answer, but still wants the message to be delivered. */
export const hasUserMovedOn = (outcome: TurnOutcome | null): boolean =>
  outcome === 'left' || outcome === 'superseded'

/** State of the app when the user sent the message. */
export interface TurnStart {
  threadId: number | null
  destination: ThreadDestination
  /**
   * IDs of the messages before the new one: the ID of the last stored message, then the request IDs
   * of later messages, which the service hasn't stored yet. Undefined if the history couldn't be
   * loaded.
   */
  idsAbove: readonly (number | string)[] | undefined
  /** The cloud file that the text is about, if a panel has prepared the text. */
  driveFile: object | null
}

/**
 * A message, and the state of sending it and receiving its answer. Its steps are:
 *
 * 1. The message is added to the conversation (`isInConversation`).
 * 2. It's sent (`isSentToService`), and the service responds (`isReceivedByService`).
 * 3. The answer arrives, and the turn ends (`isOver`). If the turn ends earlier, for example because
 *    the user clicks "Stop", the remaining steps are skipped.
 */
export class Turn {
  readonly progressId = `qvp-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 10)}`
  readonly messageId: string
  readonly answerId: string
  readonly answer = new StreamingAnswerText()
  /** Content of the panels that were open when the message was sent. */
  panels: PanelContextTexts = { context: '{}' }
  /**
   * Whether the message was added to the conversation. Until then, its text may still return to the
   * composer.
   */
  isInConversation = false
  /** Whether the request with the message was sent, even if there is no response yet. */
  isSentToService = false
  /** Whether a response has proved that the service has the message. */
  isReceivedByService = false
  outcome: TurnOutcome | null = null
  /**
   * Set if the history was searched for an answer that broke off, but doesn't contain it. It's
   * "pending" if it may still arrive, and "failed" if the service has finished its work without it.
   */
  missingAnswerStatus: 'pending' | 'failed' | null = null
  /** The service's metadata of the answer, for the finished message. */
  meta: ToolMeta | null = null
  /** Files that the service has sent with the answer, displayed as its attachments. */
  recalledFiles: FileMetadata[] | null = null
  /** ID of a background operation that "Stop" has to cancel with a separate request. */
  operationId: string | null = null
  isAnsweredByPerson = false
  /** Changes the text of a progress step before it's displayed. */
  rewordStep = (entry: ActivityEntry): ActivityEntry => entry
  /** Sequence numbers of the displayed progress steps. */
  readonly shownSteps = new Set<unknown>()
  readonly #activeController = new AbortController()
  /** Aborted when the turn ends. */
  readonly activeSignal = this.#activeController.signal
  readonly #deliveryController = new AbortController()
  /**
   * Aborted when the message should no longer be delivered. Unlike `activeSignal`, it isn't aborted
   * when the user only leaves the conversation or sends another message.
   */
  readonly deliverySignal = this.#deliveryController.signal

  constructor(
    readonly requestId: string,
    readonly input: SendInput,
    readonly start: TurnStart,
  ) {
    this.messageId = `${requestId}:user`
    this.answerId = `${requestId}:assistant`
  }

  get isOver(): boolean {
    return this.outcome !== null
  }

  end(outcome: TurnOutcome): void {
    this.outcome ??= outcome
    this.answer.discardPendingText()
    this.#activeController.abort()
    if (!hasUserMovedOn(outcome)) this.#deliveryController.abort()
  }

  /** Waits for a part of the answer. Rejects as soon as the turn ends. */
  waitWhileActive<Result>(work: Promise<Result> | Result): Promise<Result> {
    return rejectWhenAborted(this.activeSignal, work)
  }

  /**
   * Waits for a step that is needed to deliver the message. Rejects as soon as the message should no
   * longer be delivered (see `deliverySignal`).
   */
  waitWhileDelivering<Result>(work: Promise<Result> | Result): Promise<Result> {
    return rejectWhenAborted(this.deliverySignal, work)
  }

  /**
   * Sends a request that is needed to deliver the message, with retries. If the message has files,
   * retries for minutes, because uploading them again would take long. Otherwise, only retries when
   * rate-limited. Like `waitWhileDelivering`, rejects as soon as the message should no longer be
   * delivered.
   */
  requestWithRetries<Result>(
    request: () => Promise<Result>,
    isRetryable?: (failure: unknown) => boolean,
  ): Promise<Result> {
    const requestWhileDelivering = () => this.waitWhileDelivering(request())
    return this.input.files?.length
      ? withUploadRetries(requestWhileDelivering, this.deliverySignal, isRetryable)
      : retryTemporaryFailures(requestWhileDelivering, this.deliverySignal, isRateLimitError)
  }
}

function rejectWhenAborted<Result>(signal: AbortSignal, work: Promise<Result> | Result) {
  return new Promise<Result>((resolve, reject) => {
    const rejectWithAbortReason = () => reject(signal.reason)
    if (signal.aborted) rejectWithAbortReason()
    signal.addEventListener('abort', rejectWithAbortReason)
    Promise.resolve(work)
      .then(resolve, reject)
      .finally(() => signal.removeEventListener('abort', rejectWithAbortReason))
  })
}
