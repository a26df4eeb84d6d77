import { createStore } from 'zustand/vanilla'
import { createLatestRequestTracker } from '../../lib/requestSequence.ts'
import { sessionStore, STORAGE_KEYS } from '../../lib/storage.ts'
import type { ChatState } from './contract.ts'
import type { ChatPorts } from './ports.ts'
import { revokeUnusedPreviewUrls } from './history/previews.ts'
import type { ChatMessage, ChatThread } from './records.ts'
import { createThreadStore } from './threads/threads.ts'
import type { Turn } from './sending/turn.ts'
import { createUnconfirmedMessageStore } from './sending/unconfirmedMessages.ts'

/** State of a conversation without messages. */
const BLANK = {
  threadId: null,
  messages: [],
  isSending: false,
  hasPendingTurn: false,
  historyLoading: false,
  activity: null,
  uploadStatus: null,
  sidePanel: null,
} satisfies Partial<ChatState>

export type Conversation = ReturnType<typeof createConversationState>

/**
 * State of the open conversation, shared by the engine's operations. What components render is in
 * the store, and the engine's pending work is in the other fields.
 */
export function createConversationState(ports: ChatPorts) {
  const store = createStore<ChatState>(() => ({
    ...BLANK,
    visit: 0,
    filing: {},
    startView: 'dashboard',
    startRevision: 0,
    arrivalCount: 0,
    pendingInput: null,
    returnedInputs: [],
    folders: [],
    projects: [],
    listStatuses: { folders: 'unknown', projects: 'unknown' },
    view: 'chat',
    loadingPage: null,
    folder: null,
    project: null,
    splitView: null,
    emailReviews: {},
  }))
  const updateMessages = (change: (messages: readonly ChatMessage[]) => readonly ChatMessage[]) =>
    store.setState(({ messages }) => ({ messages: change(messages) }))
  store.subscribe(({ messages }, { messages: previousMessages }) => {
    if (messages !== previousMessages) revokeUnusedPreviewUrls(previousMessages, messages)
  })

  const conversation = {
    ports,
    getState: store.getState,
    setState: store.setState,
    subscribe: store.subscribe,
    threads: createThreadStore(),
    unconfirmedMessages: createUnconfirmedMessageStore(),
    historyLoads: createLatestRequestTracker(),
    /** Requests to find out whether the service has received unconfirmed messages. */
    deliveryChecks: createLatestRequestTracker(),
    /** Pending requests for the page of a folder or project. */
    viewLoads: createLatestRequestTracker(),
    /**
     * A message that the user has sent, but that isn't in the list yet. Before it is added, the open
     * panels have to save their data. Use `setPendingTurn` to change it.
     */
    pendingTurn: null as Turn | null,
    /**
     * The last message in the list that was sent from this page, together with its answer. It's kept
     * after the answer is complete.
     */
    acceptedTurn: null as Turn | null,
    /** The request that creates this conversation, shared by its first messages. */
    creation: null as Promise<number> | null,
    /**
     * The open conversation's entry in the list where the user clicked it, such as the list of a
     * project. It's needed because the user's own list doesn't include all conversations of
     * projects.
     */
    listedThread: null as ChatThread | null,
    /** A text that a panel has put into the composer, and the cloud file that it is about. */
    driveQuestion: null as { text: string; file: object } | null,

    /**
     * Returns a function that checks whether this conversation is still open. Lets asynchronous
     * work stop when the user has left.
     */
    createVisitCheck() {
      const { visit } = store.getState()
      return () => store.getState().visit === visit
    },

    /**
     * Opens a conversation, or a new one if `threadId` is null. Ends everything that runs in the
     * previous one.
     */
    switchTo(threadId: number | null) {
      conversation.historyLoads.invalidate()
      for (const turn of [conversation.pendingTurn, conversation.acceptedTurn]) turn?.end('left')
      conversation.pendingTurn = null
      conversation.acceptedTurn = null
      conversation.creation = null
      conversation.listedThread = null
      conversation.driveQuestion = null
      ports.voice.stop()
      // Set `historyLoading` before the messages are requested. Otherwise, polling would start too
      // early and be aborted.
      const historyLoading = threadId !== null
      store.setState(({ visit }) => ({ ...BLANK, threadId, historyLoading, visit: visit + 1 }))
      rememberOpenThread(threadId)
    },

    setPendingTurn(turn: Turn | null) {
      conversation.pendingTurn = turn
      store.setState({ hasPendingTurn: turn !== null })
    },

    /** Closes the page of a folder or project and displays the conversation. */
    showChat(changes: Partial<ChatState> = {}) {
      conversation.viewLoads.invalidate()
      store.setState({ view: 'chat', folder: null, loadingPage: null, ...changes })
    },

    /** Sets the ID of a new conversation once the service has created it. */
    assignId(threadId: number) {
      const requestIds = store.getState().messages.map(({ clientRequestId }) => clientRequestId)
      conversation.unconfirmedMessages.moveToThread(requestIds, threadId)
      store.setState({ threadId, filing: {} })
      rememberOpenThread(threadId)
    },

    appendMessages: (...added: ChatMessage[]) =>
      updateMessages((messages) => [...messages, ...added]),

    /** Removes a question and its answer from the list. */
    removeTurn: (requestId: string) =>
      updateMessages((messages) =>
        messages.filter((message) => message.clientRequestId !== requestId),
      ),

    /**
     * When a conversation opens, moves its undelivered messages back into the composer, unless the
     * conversation still displays them. Messages in `possiblyDeliveredIds` stay in the conversation.
     * By default, these are the ones that are still being sent.
     */
    returnUndeliveredToComposer(
      threadId: number | null,
      possiblyDeliveredIds?: ReadonlySet<string>,
    ) {
      // If the new conversation belongs to a project, its members can read it. Don't put an
      // undelivered private message into its composer.
      if (threadId === null && store.getState().filing.projectId) return
      const inputs = conversation.unconfirmedMessages.takeUndelivered(
        threadId,
        possiblyDeliveredIds,
      )
      if (inputs.length > 0)
        store.setState(({ returnedInputs }) => ({ returnedInputs: [...returnedInputs, ...inputs] }))
    },

    removeMessage: (id: string) =>
      updateMessages((messages) => messages.filter((message) => message.id !== id)),

    /** Changes a displayed message. Does nothing if it's no longer in the list. */
    changeMessage: (id: string, getChanges: (message: ChatMessage) => Partial<ChatMessage>) =>
      updateMessages((messages) => {
        const index = messages.findIndex((message) => message.id === id)
        const message = messages[index]
        return message ? messages.with(index, { ...message, ...getChanges(message) }) : messages
      }),
  }
  return conversation
}

/** Remembers the open conversation for a reload of this browser tab. */
function rememberOpenThread(threadId: number | null): void {
  if (threadId === null) sessionStore.remove(STORAGE_KEYS.thread)
  else sessionStore.write(STORAGE_KEYS.thread, String(threadId))
}
