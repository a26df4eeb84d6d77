import { createStore } from 'zustand/vanilla'
import { createLatestRequestTracker } from '../../lib/requestSequence.ts'
import { sessionStore, STORAGE_KEYS } from '../../lib/storage.ts'
import type { ChatState } from './contract.ts'
import { createMessageListActions } from './messageListActions.ts'
import type { ChatPorts } from './ports.ts'
import type { ChatThread } from './records.ts'
import type { Turn } from './sending/turn.ts'
import { createUnconfirmedMessageStore } from './sending/unconfirmedMessages.ts'
import { createThreadStore } from './threads/threads.ts'

/** State of a conversation without messages. */
const BLANK = {
  threadId: null,
  messages: [],
  isSending: false,
  isPreparingMessage: false,
  historyLoading: false,
  activity: null,
  uploadStatus: null,
  sidePanel: null,
} satisfies Partial<ChatState>

export type Conversation = ReturnType<typeof createConversationState>

/**
 * State of the open conversation, shared by the engine's operations. What components render is in
 * the store (see `ChatState`), and the engine's pending work is in the other fields.
 */
export function createConversationState(ports: ChatPorts) {
  const store = createStore<ChatState>(() => ({
    ...BLANK,
    visitCount: 0,
    newThreadDestination: {},
    startView: 'dashboard',
    newConversationCount: 0,
    arrivalCount: 0,
    pendingInput: null,
    returnedInputs: [],
    folders: [],
    projects: [],
    listStatuses: { folders: 'unknown', projects: 'unknown' },
    view: 'chat',
    loadingPage: null,
    openFolder: null,
    project: null,
    splitView: null,
    emailReviews: {},
  }))

  const conversation = {
    ports,
    getState: store.getState,
    setState: store.setState,
    subscribe: store.subscribe,
    ...createMessageListActions(store),
    threads: createThreadStore(),
    unconfirmedMessages: createUnconfirmedMessageStore(),
    /** Added by `createChatEngine`, because the tracker needs this object. Tests can replace it. */
    background: ports.background,
    /** Pending requests for the messages of the open conversation. */
    historyLoads: createLatestRequestTracker(),
    /** Pending updates of the messages that the service may not have received. */
    unconfirmedMessageRefreshes: createLatestRequestTracker(),
    /** Pending requests for the page of a folder or project. */
    viewLoads: createLatestRequestTracker(),
    /**
     * The message that the user has just sent, but that isn't in the list yet. Before it is added,
     * the open panels have to save their data. Use `setNextTurn` to change it.
     */
    nextTurn: null as Turn | null,
    /**
     * The last message in the list that was sent from this page, together with its answer. It's kept
     * after the answer is complete.
     */
    currentTurn: null as Turn | null,
    /**
     * The request that creates a new conversation in the service, shared by its first messages.
     * Resolves to the ID of the conversation.
     */
    creationRequest: null as Promise<number> | null,
    /**
     * The open conversation's entry in the list from which it was opened, such as the list of a
     * project. It's needed because the user's own list (`threads`) doesn't include all conversations
     * of projects.
     */
    openedListEntry: null as ChatThread | null,
    /** A text that a panel has put into the composer, and the cloud file that it is about. */
    driveQuestion: null as { text: string; file: object } | null,

    /**
     * Returns a function that checks whether this conversation is still open. Lets asynchronous
     * work stop when the user has left.
     */
    createVisitCheck() {
      const { visitCount } = store.getState()
      return () => store.getState().visitCount === visitCount
    },

    /**
     * Opens a conversation, or a new one if `threadId` is null. Ends everything that runs in the
     * previous one.
     */
    switchTo(threadId: number | null) {
      conversation.historyLoads.invalidate()
      for (const turn of [conversation.nextTurn, conversation.currentTurn]) turn?.end('left')
      conversation.nextTurn = null
      conversation.currentTurn = null
      conversation.creationRequest = null
      conversation.openedListEntry = null
      conversation.driveQuestion = null
      ports.voice.stop()
      // Set `historyLoading` before the messages are requested. Otherwise, polling would start too
      // early and be aborted.
      const historyLoading = threadId !== null
      const visitCount = store.getState().visitCount + 1
      store.setState({ ...BLANK, threadId, historyLoading, visitCount })
      rememberOpenThread(threadId)
    },

    setNextTurn(turn: Turn | null) {
      conversation.nextTurn = turn
      store.setState({ isPreparingMessage: turn !== null })
    },

    /** Closes the page of a folder or project and displays the conversation. */
    showChat(changes: Partial<ChatState> = {}) {
      conversation.viewLoads.invalidate()
      store.setState({ view: 'chat', openFolder: null, loadingPage: null, ...changes })
    },

    /** Sets the ID of a new conversation once the service has created it. */
    assignId(threadId: number) {
      const requestIds = store.getState().messages.map(({ clientRequestId }) => clientRequestId)
      conversation.unconfirmedMessages.moveToThread(requestIds, threadId)
      store.setState({ threadId, newThreadDestination: {} })
      rememberOpenThread(threadId)
    },
  }
  return conversation
}

/** Remembers the open conversation for a reload of this browser tab. */
function rememberOpenThread(threadId: number | null): void {
  if (threadId === null) sessionStore.remove(STORAGE_KEYS.thread)
  else sessionStore.write(STORAGE_KEYS.thread, String(threadId))
}
