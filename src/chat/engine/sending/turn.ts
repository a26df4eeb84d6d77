import type { PanelContextTexts } from '../../../kit/context/index.ts'
import { isRateLimitError } from '../../../lib/http.ts'
import { retryTemporaryFailures, withUploadRetries } from '../../../lib/retryTemporaryFailures.ts'
import { StreamingAnswerText } from '../answer/answerText.ts'
import type { Filing, SendInput } from '../contract.ts'
import type { ActivityEntry, FileMetadata, ToolMeta } from '../records.ts'

/**
 * How a turn (a message and its answer) has ended. After `failed`, the service may still have
 * received the message, and answer it later.
 */
export type TurnOutcome = 'answered' | 'recovered' | 'failed' | 'stopped' | 'superseded' | 'left'

/** State of the app when the user sent the message. */
export interface TurnStart {
  threadId: number | null
  filing: Filing
  /**
   * IDs of the messages before the new one: the ID of the last stored message, then the request IDs
   * of later messages, which the service hasn't stored yet. Undefined if the history couldn't be
   * loaded.
   */
  above: readonly (number | string)[] | undefined
  driveFile: object | null
}

/**
 * A message, and the state of sending it and receiving its answer. If the turn ends early, for
 * example because the user clicks "Stop", its remaining steps are skipped. If the user has only
 * left the conversation, the message is still sent.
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
  isAccepted = false
  /** Whether the message was sent to the service, or is being sent. */
  isPosted = false
  /** Whether the service has responded, which proves that it has received the message. */
  isReceived = false
  outcome: TurnOutcome | null = null
  /**
   * Whether the history contains the user's message, or null if that wasn't checked.
   * `hasServiceFinished` is whether the service has finished working on the answer.
   */
  isMessageInHistory: boolean | null = null
  hasServiceFinished = false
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
   * Waits for `work`, but rejects as soon as the turn (the message and its answer) ends, for
   * example because the user clicks "Stop".
   */
  waitWhileActive<Result>(work: Promise<Result> | Result): Promise<Result> {
    return rejectWhenAborted(this.signal, work)
  }

  /**
   * Waits for a step that is needed to deliver the message. Keeps waiting if the user leaves the
   * conversation, but rejects when the message should no longer be delivered.
   */
  waitWhileDelivering<Result>(work: Promise<Result> | Result): Promise<Result> {
    return rejectWhenAborted(this.deliverySignal, work)
  }

  /**
   * Sends a request, with retries. If the message has files, retries for minutes, because uploading
   * them again would take long. Otherwise, only retries when rate-limited.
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
