import type { UploadSurface } from '../../files/index.ts'
import type { PanelContextTexts } from '../../kit/context/index.ts'
import type { UiEvent } from '../../lib/uiEvents.ts'
import type { ActivityEntry, FollowupItem, FollowupRun, HistoryMessage } from './records.ts'

/** Functions of other features that the chat engine depends on, such as reading answers aloud. */
export interface ChatPorts {
  /** Called if the session has expired. The default is `handleExpiredSession`. */
  goToSignIn?(): void
  /** Returns the content of the open panels, which is sent with a message. */
  getPanelContext(threadId: number | null): PanelContextTexts
  /**
   * Resolves when all records that the panels display have been sent to the service, or sending
   * them has failed. Never rejects.
   */
  flushObservations(): Promise<void>
  /**
   * Resolves when the latest changes are visible, or after a short time if the page is hidden.
   * Never rejects.
   */
  waitForPaint(): Promise<void>
  model: ModelPort
  /** Whether the user allows messages to include the device's location. */
  canShareLocation(): boolean
  handleUiEvent(event: UiEvent): void
  openBugReport(description: string): void
  /** Whether side panels cover the conversation. */
  isNarrow(): boolean
  /** Called when My Files has new content. */
  reloadFiles(): void
  /** Returns a function that rewords the progress steps of a turn for users. */
  createStepRewriter(progressId: string): (entry: ActivityEntry) => ActivityEntry
  voice: VoicePort
  draftUploads: DraftUploadPort
  uploads: UploadPort
  followups: FollowupPort
  /** Replaces the engine's own tracker in tests. */
  background?: BackgroundPort
}

/** The AI model selected by the user. The service stores it for all devices. */
export interface ModelPort {
  getSelected(): string
  subscribe(listener: () => void): () => void
  /**
   * Selects a model for the next messages, and saves this choice. If saving fails, an alert is
   * shown. The next message then tries to save the choice again, and is only sent if that works.
   */
  choose(model: string): void
  /**
   * Returns the model for the next message, as stored by the service. If the user has just selected
   * another one, waits until it is saved.
   */
  forSend(): Promise<string>
  /**
   * Keeps the selected model up to date with choices made on other devices, until the returned
   * function is called.
   */
  startAutoRefresh(): () => void
}

/** Functions for reading answers aloud. */
export interface VoicePort {
  /** Whether answers are read aloud. */
  isOn(): boolean
  /**
   * Called when a turn starts whose answer will be read aloud. `turnId` is set if the question was
   * spoken.
   */
  begin(model: string, turnId: string | null): void
  progress(entry: ActivityEntry): void
  /** Called when a part of the answer has arrived, which shows that the service is responding. */
  reportActivity(): void
  /**
   * Called with each new part of the answer's text. In the last call, `isLast` is true and the text
   * may be empty.
   */
  feed(text: string, isLast: boolean): void
  disconnected(): void
  /** Tells the user why the answer isn't read aloud, if they still expect it to be. */
  fail(notice: string): void
  /** Stops all speech, including speech that is being prepared. */
  stop(): void
  /** Discards speech that is being transcribed. */
  abortTranscription(): void
}

/** Uploads of files that started while the user was still writing. */
export interface DraftUploadPort {
  /**
   * Called when a message with these files is being sent. Clearing the message field then doesn't
   * cancel their uploads.
   */
  retain(files: File[]): void
  /** Called when the message with these files was rejected, and they are in the composer again. */
  release(files: File[]): void
  /**
   * Called when uploads that were started before the message was sent aren't needed: the files are
   * sent with the message itself, or the message was never sent.
   */
  cancel(files: File[]): void
  /** Called before the message is sent. Resolves when each upload has succeeded or failed. */
  waitForUploads(files: File[], signal: AbortSignal): Promise<DraftUploadResults>
}

export interface DraftUploadResults {
  stored: StoredFile[]
  /** Files whose upload wasn't started. They have to be sent in another way. */
  notUploaded: File[]
  /** The message is sent without these files. */
  failedUploads: File[]
}

/** A file that the service has stored, with its ID. */
export interface StoredFile {
  file: File
  id: number
}

/** Uploads the other files of a message, right before it is sent. */
export interface UploadPort {
  /** Whether files must be uploaded before the message that includes them. */
  shouldUploadFirst(surface: UploadSurface): Promise<boolean>
  store(
    files: File[],
    to: { surface: UploadSurface; threadId: number; signal: AbortSignal },
  ): Promise<StoredFile[]>
}

/** Follow-ups, which are messages that the user adds to a request while it's being answered. */
export interface FollowupPort {
  enabled(): boolean
  /**
   * Called when a message is sent. Returns whether follow-ups are enabled. The request then asks
   * the service to accept follow-ups to this message.
   */
  recordSentMessage(runId: string, threadId: number): boolean
  /**
   * Called when the service has accepted a message. From now on, it also accepts follow-ups to this
   * message.
   */
  onMessageAccepted(): void
  stop(): void
  /**
   * Returns the status of the assistant's work on a message, such as "running" or "stopped". Null
   * if it's unknown.
   */
  getRunStatus(runId: string): Promise<string | null>
  /**
   * Updates the follow-ups from the `followup_runs` that the history of a conversation contains.
   */
  addRunsFromHistory(threadId: number, runs: readonly unknown[]): void
  getState(): FollowupState
  subscribe(listener: () => void): () => void
  /**
   * Sends a follow-up. Returns whether the service has accepted it. If not, `error` contains the
   * reason.
   */
  send(text: string): Promise<boolean>
  /**
   * Replaces the text of a follow-up, or removes the follow-up if `text` is undefined. Returns
   * whether that has worked.
   */
  changeFollowup(run: FollowupRun, item: FollowupItem, text?: string): Promise<boolean>
  dismissError(): void
  /**
   * Resends the follow-up that got no response, with the same ID. This must happen before anything
   * else is sent. Returns false while it's unknown whether the service has received it.
   */
  resendUnconfirmedFollowup(): Promise<boolean>
  /**
   * Called when the user has changed or deleted the text of a follow-up that the service hasn't
   * confirmed, so that it isn't resent.
   */
  discardUnconfirmedFollowup(): void
  /** Returns the `deliveredText` of the state and clears it. */
  takeDeliveredText(): string
  /**
   * Keeps the follow-ups of the open conversation up to date, until the returned function is
   * called.
   */
  startAutoRefresh(): () => void
}

export interface FollowupState {
  /** Whether the user can send follow-ups in this conversation. */
  enabled: boolean
  /**
   * Whether any request in this conversation accepts follow-ups at the moment, including requests
   * that were sent from another device.
   */
  isActive: boolean
  isPosting: boolean
  /**
   * The user's requests to the assistant in the open conversation, with their follow-ups. Includes
   * requests that have ended.
   */
  runs: readonly FollowupRun[]
  /** Why sending or changing a follow-up has failed. Empty if the last attempt has worked. */
  error: string
  /**
   * Text of a follow-up that was sent, but that the service hasn't confirmed yet. It's still in the
   * text field.
   */
  unconfirmedText: string
  /** Text of a delivered follow-up that has to be removed from the text field. */
  deliveredText: string
}

/** Tracks results that the service adds after the answer, such as an image or a research report. */
export interface BackgroundPort {
  track(kind: BackgroundKind, operation: BackgroundOperation): void
  /**
   * Looks for background operations in the messages of a conversation that has loaded. Tracks the
   * unfinished ones, and stops tracking those that have finished.
   */
  restore(threadId: number, messages: readonly HistoryMessage[]): void
}

export type BackgroundKind = 'composition' | 'media' | 'research'

export interface BackgroundOperation {
  operation_uuid?: unknown
  thread_id?: unknown
  after_message_id?: unknown
  [field: string]: unknown
}
