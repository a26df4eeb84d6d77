import type { UploadSurface } from '../../files/index.ts'
import type { PanelContextTexts } from '../../kit/context/index.ts'
import type { UiEvent } from '../../lib/uiEvents.ts'
import type { ActivityEntry, FollowupItem, FollowupRun, HistoryMessage } from './records.ts'

/** What the engine needs of the features around it. Each that isn't there has a quiet default. */
export interface ChatPorts {
  goToSignIn(): void
  /** What the panels show that the user has open. */
  panelContext(threadId: number | null): PanelContextTexts
  /** Settles when what the panels have recorded is saved; never rejects. */
  flushObservations(): Promise<void>
  /** Settles when the latest changes can be seen, or soon if nobody looks; never rejects. */
  whenDrawn(): Promise<void>
  model: ModelPort
  /** Whether the user lets messages carry the device's location. */
  sharesLocation(): boolean
  handleUiEvent(event: UiEvent): void
  openBugReport(description: string): void
  /** Whether side panels cover the conversation. */
  isNarrow(): boolean
  /** My Files has something new to show. */
  reloadFiles(): void
  /** Makes what rewords the steps of one turn for people. */
  rewordSteps(progressId: string): (entry: ActivityEntry) => ActivityEntry
  voice: VoicePort
  drafts: DraftPort
  uploads: UploadPort
  followups: FollowupPort
  background: BackgroundPort
}

/** The user's choice of who answers, kept by the service for all devices. */
export interface ModelPort {
  selected(): string
  subscribe(changed: () => void): () => void
  /** Holds at once. While it can't be saved, the user is told and no message is sent. */
  choose(model: string): void
  /** The choice as the service knows it, for a message. */
  forSend(): Promise<string>
  /** Follows choices made elsewhere, until the result is called. */
  keepCurrent(): () => void
}

/** The spoken side of a turn. */
export interface VoicePort {
  /** Whether answers are spoken. */
  isOn(): boolean
  /** A turn begins whose answer will be spoken; `turnId` is set when the question was spoken too. */
  begin(model: string, turnId: string | null): void
  progress(entry: ActivityEntry): void
  /** The service is alive: a part of the answer has arrived. */
  signal(): void
  feed(text: string, isLast: boolean): void
  disconnected(): void
  /** Tells the user why no answer is heard, if one is still awaited. */
  fail(notice: string): void
  /** Ends all speech and its preparation. */
  stop(): void
  /** Drops the words that are being made out. */
  abortTranscription(): void
}

/** Files that were uploaded while the user was still writing. */
export interface DraftPort {
  /** A message takes them, from the moment of the send on. */
  retain(files: File[]): void
  /** The message was refused. */
  release(files: File[]): void
  /** The message takes them without their uploads, or never left. */
  cancel(files: File[]): void
  resolve(files: File[], signal: AbortSignal): Promise<DraftFiles>
}

export interface DraftFiles {
  stored: StoredFile[]
  /** Files without a draft upload. */
  raw: File[]
  /** Files whose upload failed. */
  unavailable: File[]
}

/** A file that the service has taken, under the id that it gave. */
export interface StoredFile {
  file: File
  id: number
}

export interface UploadPort {
  /** Whether the service wants files stored before the message that carries them. */
  storesFirst(surface: UploadSurface): Promise<boolean>
  store(
    files: File[],
    to: { surface: UploadSurface; threadId: number; signal: AbortSignal },
  ): Promise<StoredFile[]>
}

/** Details that the user adds to a request while it is being answered. */
export interface FollowupPort {
  enabled(): boolean
  /** A message leaves. True when the service shall take additions to it. */
  start(runId: string, threadId: number): boolean
  /** The service has taken the message, and additions to it from now on. */
  messageTaken(): void
  stop(): void
  /** What the service says now about a request: "running", "stopped"; null when it doesn't say. */
  statusOf(runId: string): Promise<string | null>
  /** Takes what the history of a conversation says about its requests. */
  hydrate(threadId: number, runs: readonly unknown[]): void
  getState(): FollowupFacts
  subscribe(changed: () => void): () => void
  /** True once the service has taken the addition; else the port tells the user why not. */
  send(text: string): Promise<boolean>
  /** The same for a new text of an addition. Without one, it is removed. */
  change(run: FollowupRun, item: FollowupItem, text?: string): Promise<boolean>
  dismissError(): void
  /**
   * Offers the addition without an answer once more, as the same one, before anything else is sent.
   * False while nobody knows whether the service has it.
   */
  resendUnanswered(): Promise<boolean>
  /** The user has other plans with its words. */
  forgetUnanswered(): void
  takeDelivered(): string
  /** Follows the open conversation until the result is called. */
  keepCurrent(): () => void
}

export interface FollowupFacts {
  /** This user may add to requests of this conversation. */
  enabled: boolean
  /** A request takes additions now, also one that another device has sent. */
  isActive: boolean
  isPosting: boolean
  /** The requests of the open conversation that take additions. */
  runs: readonly FollowupRun[]
  /** Why the last addition or change failed; empty when none did. */
  error: string
  /** The words of an addition that has no answer yet; they are still in the field. */
  unanswered: string
  /** The words of one that the service has, on their way out of the field. */
  delivered: string
}

/** Answers that the service finishes after the turn. */
export interface BackgroundPort {
  track(kind: BackgroundKind, operation: BackgroundOperation): void
  /** Finds the unfinished operations of a conversation that was loaded. */
  restore(threadId: number, messages: readonly HistoryMessage[]): void
}

export type BackgroundKind = 'composition' | 'media' | 'research'

export interface BackgroundOperation {
  operation_uuid?: unknown
  thread_id?: unknown
  after_message_id?: unknown
  [field: string]: unknown
}
