import type { BackgroundKind, BackgroundOperation, FollowupPort, ModelPort } from './ports.ts'
import type {
  ActivityEntry,
  ChatFolder,
  ChatMessage,
  ChatProject,
  ChatThread,
  DeepResearchStatus,
  HistoryMessage,
  ProjectMember,
  SplitViewContent,
  ThreadSearchResult,
  UploadStatus,
} from './records.ts'

/**
 * The open conversation. Created by `createChatEngine`. Components access it through
 * `useChatState`.
 */
export interface ChatStore extends ThreadActions, FoldersAndProjects {
  getState(): ChatState
  subscribe(listener: () => void): () => void

  // The open conversation
  open(threadId: number): Promise<void>
  /** Opens the conversation that was open in this browser tab before a reload, if any. */
  resume(): Promise<void>
  startNew(view?: StartView, destination?: ThreadDestination): void
  /**
   * Reloads the open conversation in the background, but never during an answer. Returns whether
   * the messages are up to date now.
   */
  refresh(): Promise<boolean>
  /** The user's conversations, newest first. */
  threads: ThreadStore

  // Messages and their answers
  /**
   * Sends a message. In the returned object, `accepted` resolves to true once the message is in the
   * list, or to the reason why it was rejected. `done` resolves when the answer has ended, and
   * never rejects.
   */
  send(input: SendInput): Sending
  /**
   * Sends a message on behalf of another feature. Rejects if the message isn't accepted. Calls
   * `onFailure` if sending it or its answer fails (see `Sending.done`), even if the service may have
   * received the message.
   */
  sendText(text: string, onFailure?: () => void): Promise<void>
  stop(): void
  /** Returns the input of a failed message, as long as this page still has its files. */
  getFailedInput(requestId: string): SendInput | undefined
  /** Whether a message is waiting for its uploads, which would be lost if the page closed. */
  isSendingFiles(): boolean
  /**
   * Returns the text and progress steps of a streaming answer. They change often, so only subscribe
   * to them in components that display them, such as the answer's message bubble.
   */
  getLiveAnswer(messageId: string): LiveAnswer | null
  updateMessageFeedback(messageId: string, rating: 'up' | 'down' | null): void
  /** The AI model that the user has selected. */
  model: ModelPort
  followups: FollowupPort

  // Input that the composer inserts into the message field
  /**
   * Inserts prepared text into the composer without sending it. `driveFile` describes the cloud
   * file that the text is about. It is only sent with the message if the user hasn't changed the
   * text.
   */
  prefill(text: string, driveFile?: object): void
  /** Inserts the user's own text, files and mode into the composer. */
  prefillUserInput(input: SendInput): void
  /** Called by the composer to insert what `prefill` or `prefillUserInput` has passed. */
  takePendingInput(): SendInput | null
  /** Called by the composer to restore messages that couldn't be delivered. */
  takeReturnedInputs(): readonly SendInput[]

  // Background updates
  /**
   * Keeps the open conversation and the lists of conversations, folders and projects up to date
   * until the returned function is called.
   */
  startAutoRefresh(): () => void
  /**
   * Adds messages that arrive in the background, such as late results, notices and messages from
   * other people. Skips messages that are already in the list, and those of other conversations,
   * because they are loaded when their conversation is opened.
   */
  receive(threadId: number, messages: readonly HistoryMessage[]): Promise<void>
  /** Waits for a background result that another part of the app has requested. */
  trackResult(kind: BackgroundKind, operation: BackgroundOperation): void
  /** Deep research in the open conversation. */
  research: ResearchStore
  /** Links an email review to the answer that has started it. */
  linkEmailReview(threadId: number, runUuid: string, storedId: number | null): void

  // Panels next to the conversation
  showSidePanel(panel: SidePanel | null): void
  /** Displays code or a web page next to the conversation. */
  openSplitView(content: SplitViewContent): void
  closeSplitView(): void
}

/**
 * Runs the work of an action that the user has confirmed. Callers pass a function that also
 * displays a loading state.
 */
type WorkRunner = (work: () => Promise<void>) => unknown

/**
 * Actions for conversations in lists and menus. They ask for confirmation and report errors on
 * their own. They don't reject unless noted.
 */
export interface ThreadActions {
  /**
   * Finds conversations by their title or messages. Unlike the other actions, it rejects if the
   * request fails.
   */
  searchThreads(text: string): Promise<readonly ThreadSearchResult[]>
  renameThread(threadId: number, title?: string): Promise<void>
  /**
   * Moves a conversation to a folder or a project, and returns whether it was moved. If `to`
   * contains neither, the conversation is removed from both.
   */
  moveThread(threadId: number, to: ThreadDestination): Promise<boolean>
  leaveSharedThread(thread: ChatThread, runWithLoadingState: WorkRunner): Promise<void>
  /** Returns whether the conversation was deleted. */
  deleteThread(thread: ChatThread, runWithLoadingState?: WorkRunner): Promise<boolean>
  /**
   * Updates the app after a conversation was deleted without `deleteThread`, for example together
   * with a notification. Removes it from all lists, and closes it if it's open.
   */
  forgetThread(threadId: number): Promise<void>
}

/** Folders and projects. Their pages can replace the conversation. */
export interface FoldersAndProjects {
  /** If the folders can't be loaded, the previous list is kept. */
  loadFolders(): Promise<readonly ChatFolder[]>
  loadProjects(): Promise<readonly ChatProject[]>
  openFolderView(folderId: number): Promise<void>
  /** Opens the page of a project. Also closes the open conversation. */
  openProjectView(projectId: number): Promise<void>
  /**
   * Closes the page of a folder or project. After closing a folder, the previous conversation is
   * displayed again. After closing a project, a new one is displayed.
   */
  closeView(): void
  createFolder(name: string): Promise<void>
  deleteFolder(folderId: number, runWithLoadingState: WorkRunner): Promise<void>
}

export interface Sending {
  accepted: Promise<true | RejectionReason>
  /**
   * Resolves when the answer is complete, was stopped or has failed, or when the user has left the
   * conversation or sent another message. False if the message was rejected, or if sending it or its
   * answer has failed.
   */
  done: Promise<boolean>
}

export interface ChatState {
  threadId: number | null
  /** Incremented when another conversation is opened, but not when a new one gets its ID. */
  visitCount: number
  messages: readonly ChatMessage[]
  /**
   * True from the moment when a sent message appears in the conversation until its answer has
   * ended.
   */
  isSending: boolean
  /** True from the click on "Send" until the message appears in the conversation. */
  isPreparingMessage: boolean
  historyLoading: boolean
  /** The latest progress step of the current answer. */
  activity: ActivityEntry | null
  /** How the service has processed the attached files. Reset after a few seconds. */
  uploadStatus: UploadStatus | null
  /** The folder or project to which the next new conversation will belong. */
  newThreadDestination: ThreadDestination
  /** What is displayed in an empty conversation. */
  startView: StartView
  /** Incremented with each new conversation, which remounts its start page. */
  newConversationCount: number
  /**
   * Incremented when a message arrives that the user is waiting for or has to know about. The
   * message list then scrolls to the end.
   */
  arrivalCount: number
  /** Input that the composer has to insert into the message field, such as a suggested prompt. */
  pendingInput: SendInput | null
  /**
   * Undelivered messages that the composer has to restore, above the text that is already in the
   * field.
   */
  returnedInputs: readonly SendInput[]
  folders: readonly ChatFolder[]
  projects: readonly ChatProject[]
  /**
   * Whether the folders and projects have loaded, to distinguish an empty list from one that
   * couldn't be loaded.
   */
  listStatuses: Readonly<Record<'folders' | 'projects', ListStatus>>
  /** Whether the conversation is displayed, or the page of a folder or project instead. */
  view: 'chat' | 'folder' | 'project'
  /** Whether the page of a folder or of a project is loading. Null if neither is. */
  loadingPage: 'folder' | 'project' | null
  openFolder: OpenFolder | null
  /** The displayed project, or the one that the open conversation belongs to. */
  project: OpenProject | null
  /** The panel next to the messages. Only one can be open at a time. */
  sidePanel: SidePanel | null
  splitView: SplitViewContent | null
  /** The latest email review that was started in each conversation, by conversation ID. */
  emailReviews: Readonly<Record<number, EmailReview>>
}

interface EmailReview {
  runUuid: string
  /**
   * The answer that has started the review: its stored ID, or the request ID if it isn't stored
   * yet.
   */
  answerId: number | string
}

type SidePanel = 'project_context' | 'deep_research' | 'workbench'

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

/** The folder or project to which a conversation belongs. Empty if it belongs to neither. */
export interface ThreadDestination {
  folderId?: number
  projectId?: number
}

export interface LiveAnswer {
  getText(): string
  getActivity(): readonly ActivityEntry[]
  subscribe(listener: () => void): () => void
}

export interface ThreadStore {
  getState(): ThreadState
  subscribe(listener: () => void): () => void
  /**
   * Loads the list of conversations. Never rejects: if loading fails, the previous list is kept.
   */
  load(): Promise<readonly ChatThread[]>
  /**
   * Returns the result of the latest request for the list of conversations, without sending a new
   * one.
   */
  whenLoaded(): Promise<readonly ChatThread[]>
  /** Changes a conversation in the list right away, even if the next request for the list fails. */
  change(threadId: number, changes: Partial<ChatThread>): void
  /** Removes a conversation from the list right away. */
  remove(threadId: number): void
}

export interface ThreadState {
  threads: readonly ChatThread[]
  status: ListStatus
}

export type ListStatus = 'unknown' | 'loaded' | 'failed'

export interface SendInput {
  text: string
  /** Whether the text was drafted by the app, not by the user. */
  isPrepared?: boolean
  files?: File[]
  /**
   * Set if the text was spoken: the ID of the voice turn, and the emotions detected in the voice.
   */
  spoken?: { turnId: string | null; emotion: VocalEmotionResult | null }
  quickAction?: QuickAction
  location?: DeviceLocation
  /** The project of a new conversation. */
  projectId?: number
}

/** Special mode for a message, such as a web search. It is selected in the composer. */
export type QuickAction = 'review_document' | 'web_search' | 'deep_research'

/** Why a message wasn't sent. `left` means that the user has left the conversation. */
export type RejectionReason =
  | 'empty'
  | 'too-long'
  | 'history-loading'
  | 'previous-still-sending'
  | 'stopped'
  | 'left'

/** Emotions detected in the user's voice. */
export interface VocalEmotionResult {
  /** Average intensity of each emotion. */
  prosody: Record<string, number>
  bursts: EmotionBurst[]
  duration_ms: number
  model_version: string
}

/** A sound in the user's speech, such as a laugh or a sigh. */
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

/**
 * Store for deep research, which runs in the background and is displayed in the side panel
 * `deep_research`.
 */
export interface ResearchStore {
  getState(): ResearchState
  subscribe(listener: () => void): () => void
  /**
   * Opens a research run in the panel. `knownStatus` is displayed until the run's details have
   * loaded.
   */
  selectResearchOperation(runId: string, knownStatus?: DeepResearchStatus): Promise<void>
  /** Stops a research run. `summarize` requests a summary of its findings. */
  cancelResearch(runId: string, summarize: boolean): Promise<void>
  /** Saves the report of a research run as a PDF in the user's files. */
  saveResearchPdf(runId: string): Promise<void>
}

export interface ResearchState {
  /** Research runs of the open conversation that haven't ended. */
  active: readonly DeepResearchStatus[]
  selectedId: string | null
  /**
   * Details of the selected research run. Incomplete while they are loading, and null if nothing is
   * known yet.
   */
  selectedRun: DeepResearchStatus | null
  /** IDs of the research runs with a pending request to stop. */
  cancelling: readonly string[]
  isSavingPdf: boolean
  /** Why the user's last action for a research run failed, such as stopping it. */
  error: string | null
}
