import type { PanelContextTexts } from '../../../kit/context/index.ts'
import { isRateLimitError } from '../../../lib/http.ts'
import { retryTemporaryFailures, withUploadRetries } from '../../../lib/retryTemporaryFailures.ts'
import { StreamingAnswerText } from '../answer/answerText.ts'
import type { Filing, SendInput } from '../contract.ts'
import type { ActivityEntry, FileMetadata, ToolMeta } from '../records.ts'

/**
 * How a turn (a message and its answer) has ended. After `failed`, the service may have received
 * the message and still answer it. After `refused`, it hasn't received it.
 */
export type TurnOutcome =
  | 'answered'
  | 'recovered'
  | 'refused'
  | 'failed'
  | 'stopped'
  | 'superseded'
  | 'left'

/** State of the app when the user sent the message. */
export interface TurnStart {
  threadId: number | null
  filing: Filing
  /**
   * IDs of the messages above the new one: the ID of the last stored message, and the request IDs
   * of the messages below it, which aren't stored yet. Undefined if the history couldn't be loaded.
   */
  above: readonly (number | string)[] | undefined
  driveFile: object | null
}

/**
 * A message with everything that belongs to it, until its answer is complete. When the turn ends
 * ("Stop", another message, another conversation), its work stops at the next step. If the user has
 * only left the conversation, the message is still sent.
 */
export class Turn {
  readonly progressId = `qvp-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 10)}`
  readonly messageId: string
  readonly answerId: string
  readonly answer = new StreamingAnswerText()
  /** Content of the panels that were open when the message was sent. */
  panels: PanelContextTexts = { context: '{}' }
  /** Whether the message is in the list. Until then, it may still return to the composer. */
  isAccepted = false
  /** Whether the message was sent to the service, or is being sent. */
  isPosted = false
  /** Whether the service has responded, which proves that it has received the message. */
  isReceived = false
  outcome: TurnOutcome | null = null
  /**
   * Whether the history contains the question, or null if that wasn't checked. `hasServiceFinished`
   * is whether the service has finished working on it.
   */
  isStored: boolean | null = null
  hasServiceFinished = false
  /** The service's metadata of the answer, for the finished message. */
  meta: ToolMeta | null = null
  recalledFiles: FileMetadata[] | null = null
  /** A background operation that "Stop" has to cancel separately. */
  operationId: string | null = null
  isAnsweredByPerson = false
  rewordStep = (entry: ActivityEntry): ActivityEntry => entry
  /** Sequence numbers of the displayed progress steps. */
  readonly shownSteps = new Set<unknown>()
  readonly #controller = new AbortController()
  readonly #delivery = new AbortController()

  constructor(
    readonly requestId: string,
    readonly input: SendInput,
    readonly start: TurnStart,
  ) {
    this.messageId = `${requestId}:user`
    this.answerId = `${requestId}:assistant`
  }

  get signal(): AbortSignal {
    return this.#controller.signal
  }

  /** Aborted when the message should no longer be delivered. */
  get deliverySignal(): AbortSignal {
    return this.#delivery.signal
  }

  get isOver(): boolean {
    return this.outcome !== null
  }

  end(outcome: TurnOutcome): void {
    this.outcome ??= outcome
    this.answer.discardPendingText()
    this.#controller.abort()
    if (outcome !== 'left' && outcome !== 'superseded') this.#delivery.abort()
  }

  /**
   * Waits for a step of the turn. Rejects as soon as the turn ends, no matter how long the step
   * takes.
   */
  waitWhileActive<Result>(work: Promise<Result> | Result): Promise<Result> {
    return rejectWhenAborted(this.signal, work)
  }

  /**
   * Waits for a step that is needed to deliver the message. It continues if the user leaves the
   * conversation.
   */
  waitWhileDelivering<Result>(work: Promise<Result> | Result): Promise<Result> {
    return rejectWhenAborted(this.deliverySignal, work)
  }

  /**
   * Retries a request. With files, it keeps trying for minutes, because uploading them again would
   * take long. Without files, it only retries when rate-limited.
   */
  requestWithRetries<Result>(
    request: () => Promise<Result>,
    isRetryable?: (failure: unknown) => boolean,
  ): Promise<Result> {
    return this.input.files?.length
      ? withUploadRetries(request, this.deliverySignal, isRetryable)
      : retryTemporaryFailures(request, this.deliverySignal, isRateLimitError)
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
