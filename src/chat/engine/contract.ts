import type { PanelContextTexts } from '../../kit/context/index.ts'
import type { UiEvent } from '../../lib/uiEvents.ts'
import type {
  ActivityEntry,
  ChatFolder,
  ChatMessage,
  ChatProject,
  ChatThread,
  DeepResearchStatus,
  FollowupItem,
  FollowupRun,
  HistoryMessage,
  ProjectMember,
  SplitViewContent,
  ThreadSearchResult,
  UploadStatus,
} from './records.ts'

/** The conversation that is open. Made by `createChatEngine`; React reads it through `useChat`. */
export interface ChatStore extends ThreadActions, Places {
  getState(): ChatState
  subscribe(changed: () => void): () => void
  /** `accepted` is true once the bubbles exist, else the reason; `done` never rejects. */
  send(input: SendInput): Sending
  stop(): void
  open(threadId: number): Promise<void>
  /** Opens the conversation that this browser tab had open before a reload, if any. */
  resume(): Promise<void>
  startNew(view?: StartView, filing?: Filing): void
  /**
   * Puts a text into the composer without sending it. `driveFile` is the cloud file that it asks
   * about: it travels along when the user sends the text unchanged.
   */
  prefill(text: string, driveFile?: object): void
  takePendingInput(): string | null
  /** For other features: rejects when the message is refused. */
  sendMessage(text: string): Promise<void>
  /** The growing text of an answer, for its bubble alone. */
  answer(messageId: string): LiveAnswer | null
  /** Who answers. */
  model: ModelPort
  followups: FollowupPort
  /** The deep research of the open conversation. */
  research: ResearchStore
  /**
   * Takes messages that come by themselves: late results, notices, what other people write. Those
   * that are known are left out; what belongs to another conversation waits at the service.
   */
  receive(threadId: number, messages: readonly HistoryMessage[]): Promise<void>
  /** Waits for a result that another part of the app has ordered for a conversation. */
  awaitResult(kind: BackgroundKind, operation: BackgroundOperation): void
  /**
   * Reads the open conversation again while the user goes on; never in the middle of an answer. True
   * once the messages are those of the service.
   */
  refresh(): Promise<boolean>
  /** Keeps the open conversation and its lists current, until the result is called. */
  stayCurrent(): () => void
  /** Lets the answer that started a review of emails lead to it. */
  noteEmailReview(threadId: number, runUuid: string, storedId: number | null): void
  updateMessageFeedback(messageId: string, rating: 'up' | 'down' | null): void
  showSidePanel(panel: SidePanel | null): void
  /** Shows code or a page beside the conversation. */
  openSplitView(content: SplitViewContent): void
  closeSplitView(): void
  /** The user's conversations, newest first. */
  threads: ThreadStore
}

/** What lists and menus do with a conversation. Each asks and tells the user by itself; none rejects. */
export interface ThreadActions {
  /** Rejects when there is no answer. */
  searchThreads(text: string): Promise<readonly ThreadSearchResult[]>
  renameThread(threadId: number, title?: string): Promise<void>
  /** True once it has moved. No folder and no project takes it out of both. */
  moveThread(threadId: number, to: Filing): Promise<boolean>
  leaveSharedThread(thread: ChatThread): Promise<void>
  /** True once it is gone. */
  deleteThread(threadId: number): Promise<boolean>
  /** The conversation was deleted by other means: lists drop it, and it is left if it is open. */
  forgetThread(threadId: number): Promise<void>
}

/** Folders and projects, which can stand in the conversation's place. */
export interface Places {
  /** A failed load keeps the list that was there. */
  loadFolders(): Promise<readonly ChatFolder[]>
  loadProjects(): Promise<readonly ChatProject[]>
  openFolderView(folderId: number): Promise<void>
  /** Leaves the conversation. */
  openProjectView(projectId: number): Promise<void>
  /** Back to the conversation. */
  closeView(): void
  createFolder(name: string): Promise<ChatFolder | null>
  deleteFolder(folderId: number): Promise<void>
}

export interface Sending {
  accepted: Promise<true | Refusal>
  done: Promise<void>
}

export interface ChatState {
  threadId: number | null
  /** Grows with each conversation that is opened; a new one keeps its number when it gets its id. */
  visit: number
  messages: readonly ChatMessage[]
  /** From the acceptance of a message until its answer is complete. */
  isSending: boolean
  historyLoading: boolean
  /** The latest step of the work on the answer that is coming. */
  activity: ActivityEntry | null
  /** What the service made of the files that were sent; cleared after a while. */
  uploadStatus: UploadStatus | null
  /** Where the next new conversation is filed. */
  filing: Filing
  /** What the empty conversation shows. */
  startView: StartView
  /** Grows with each new conversation. */
  startRevision: number
  /** Grows when something has come that the user waits for or has to know: the list leads to it. */
  arrivals: number
  /** A text on its way into the composer, which takes it with `takePendingInput`. */
  pendingInput: string | null
  folders: readonly ChatFolder[]
  projects: readonly ChatProject[]
  /** What became of the last load of either: an empty list may also be one that nobody knows. */
  lists: Readonly<Record<'folders' | 'projects', ListStatus>>
  /** What stands in the conversation's place. */
  view: 'chat' | 'folder' | 'project'
  /** A folder or project is on its way. */
  isOpeningView: boolean
  folder: OpenFolder | null
  /** The one on view, else that of the open conversation. */
  project: OpenProject | null
  /** The panel inside the conversation's column: they share one place, so opening one closes another. */
  sidePanel: SidePanel | null
  splitView: SplitViewContent | null
  /** The latest review of emails that each conversation has started. */
  emailReviews: Readonly<Record<number, EmailReview>>
}

export interface EmailReview {
  runUuid: string
  /** The answer that started it: its stored id, or its request's id while it has none. */
  answer: number | string
}

export type SidePanel = 'project_context' | 'deep_research' | 'workbench'

export interface OpenFolder {
  folder: ChatFolder
  threads: readonly ChatThread[]
}

export interface OpenProject {
  project: ChatProject
  threads: readonly ChatThread[]
  members: readonly ProjectMember[]
  files: readonly unknown[]
}

export type StartView = 'dashboard' | 'chat'

export interface Filing {
  folderId?: number
  projectId?: number
}

export interface LiveAnswer {
  getText(): string
  getActivity(): readonly ActivityEntry[]
  subscribe(changed: () => void): () => void
}

export interface ThreadStore {
  getState(): ThreadState
  subscribe(changed: () => void): () => void
  /** Never rejects: a failed load keeps the list that was there. */
  load(): Promise<readonly ChatThread[]>
  /** The same without another request: what the newest load finds, or has found. */
  whenLoaded(): Promise<readonly ChatThread[]>
  /** Shows what has just become of a conversation, whether the next load succeeds or not. */
  change(threadId: number, change: Partial<ChatThread> | 'gone'): void
}

export interface ThreadState {
  threads: readonly ChatThread[]
  status: ListStatus
}

export type ListStatus = 'unknown' | 'loaded' | 'failed'

export interface SendInput {
  text: string
  files?: File[]
  /** The text was spoken: the voice turn's id, and what its sound told about the speaker. */
  spoken?: { turnId: string | null; emotion: VocalEmotionResult | null }
  quickAction?: string
  location?: DeviceLocation
  /** Files a new conversation in this project. */
  projectId?: number
}

/** Why a message was not sent; the last three happened while it waited for the open panels. */
export type Refusal = 'empty' | 'too-long' | 'history-loading' | 'superseded' | 'stopped' | 'left'

/** How the user sounded. */
export interface VocalEmotionResult {
  /** The average strength of each emotion in the voice. */
  prosody: Record<string, number>
  bursts: EmotionBurst[]
  duration_ms: number
  model_version: string
}

/** A laugh, a sigh. */
export interface EmotionBurst {
  type: string
  score: number
  at_ms: number
}

export interface DeviceLocation {
  lat: number
  lng: number
  accuracy_m: number
  captured_at: string
}

/** What the engine needs of the features around it. Each that isn't there has a quiet default. */
export interface ChatPorts {
  goToSignIn(): void
  /** What the panels show that the user has open. */
  panelContext(threadId: number | null): PanelContextTexts
  /** Settles when what the panels have recorded is saved; never rejects. */
  flushObservations(): Promise<void>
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
  stayCurrent(): () => void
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
  /** Names of files whose upload failed. */
  unavailable: string[]
}

/** A file that the service has taken, under the id that it gave. */
export interface StoredFile {
  file: File
  id: number
}

export type UploadSurface = 'chat_send' | 'document_review'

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
  stop(): void
  /** Takes what the history of a conversation says about its requests. */
  hydrate(threadId: number, runs: readonly unknown[]): void
  getState(): FollowupFacts
  subscribe(changed: () => void): () => void
  /** True once the service has taken the addition; else the port tells the user why not. */
  send(text: string): Promise<boolean>
  /** The same for a new text of an addition. Without one, it is removed. */
  change(run: FollowupRun, item: FollowupItem, text?: string): Promise<boolean>
  dismissError(): void
  /** Follows the open conversation until the result is called. */
  stayCurrent(): () => void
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
}

/** Long searches that go on in the background. Their panel is the side panel `deep_research`. */
export interface ResearchStore {
  getState(): ResearchState
  subscribe(changed: () => void): () => void
  /** Opens the panel on a run; `known` is shown until its details are there. */
  selectResearchOperation(operation: string, known?: DeepResearchStatus): Promise<void>
  /** Stops a run, with or without a summary of what it has found. */
  cancelResearch(operation: string, summarize: boolean): Promise<void>
  /** Puts the report into the user's files. */
  saveResearchPdf(operation: string): Promise<void>
}

export interface ResearchState {
  /** The runs that are under way in the open conversation. */
  active: readonly DeepResearchStatus[]
  selected: string | null
  /** The selected run in full, or what is known of it; null while that is nothing. */
  record: DeepResearchStatus | null
  /** Runs that are being asked to stop. */
  cancelling: readonly string[]
  isSavingPdf: boolean
  /** Why the last action failed. */
  error: string | null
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
