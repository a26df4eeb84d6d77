import { sessionStore, STORAGE_KEYS } from '../../lib/storage.ts'
import { createBackgroundTaskTracker, type Background } from './background/background.ts'
import { appendReceivedMessages } from './background/appendReceivedMessages.ts'
import { startChatBackgroundUpdates } from './background/startChatBackgroundUpdates.ts'
import type { ChatStore, Filing, RejectionReason, StartView } from './contract.ts'
import type { ChatPorts } from './ports.ts'
import { createConversationState, type Conversation } from './conversation.ts'
import { loadHistory, reloadHistory } from './history/history.ts'
import { handleExpiredSession } from '../../kit/context/index.ts'
import { parseNumericId } from '../../lib/read.ts'
import { createFolderAndProjectActions } from './threads/foldersAndProjects.ts'
import { createProjectRefresh } from './threads/projects.ts'
import type { ChatThread, SplitViewContent } from './records.ts'
import { sendChatMessage } from './sending/sendChatMessage.ts'
import { stopResponse } from './sending/stopResponse.ts'
import { createThreadActions } from './threads/threadActions.ts'

/** All ports, except for those that the engine provides itself. */
export type PortsOfOtherFeatures = Omit<ChatPorts, 'goToSignIn' | 'background'>

/**
 * Creates the chat engine of a page, which manages the open conversation. `ports` connects it to
 * other features, such as voice output.
 */
export function createChatEngine({
  goToSignIn = handleExpiredSession,
  ...ports
}: PortsOfOtherFeatures & Partial<ChatPorts>): ChatStore {
  const conversation = createConversationState({
    goToSignIn,
    // `background` is created below, because it needs the conversation.
    background: {
      track: (kind, operation) => background.track(kind, operation),
      restore: (threadId, messages) => background.restore(threadId, messages),
    },
    ...ports,
  })
  const background: Background = createBackgroundTaskTracker(conversation)
  const foldersAndProjects = createFolderAndProjectActions(conversation)
  const refreshProject = createProjectRefresh(conversation)
  const start: ChatStore['startNew'] = (view, filing) =>
    startNewConversation(conversation, view, filing)
  const store: ChatStore = {
    ...foldersAndProjects,
    ...createThreadActions(conversation, { ...foldersAndProjects, startNew: start }),
    getState: conversation.getState,
    subscribe: conversation.subscribe,
    threads: conversation.threads,
    send: (input) => sendChatMessage(conversation, input),
    stop: () => stopResponse(conversation),
    async open(threadId) {
      await openConversation(conversation, threadId)
    },
    async resume() {
      const threadId = parseNumericId(sessionStore.read(STORAGE_KEYS.thread))
      if (!threadId) conversation.returnUndeliveredToComposer(null)
      else if ((await openConversation(conversation, threadId)) === 'gone') start()
    },
    startNew: start,
    prefill(text, driveFile) {
      store.prefillInput({ text, isPrepared: true })
      conversation.driveQuestion = driveFile ? { text, file: driveFile } : null
    },
    prefillInput(input) {
      // Close the page of a folder, because it hides the composer.
      if (conversation.getState().view === 'folder') conversation.showChat()
      conversation.driveQuestion = null
      conversation.setState({ pendingInput: input })
    },
    getFailedInput: conversation.unconfirmedMessages.getFailedInput,
    isSendingFiles: conversation.unconfirmedMessages.hasPendingUploads,
    takePendingInput() {
      const { pendingInput } = conversation.getState()
      conversation.setState({ pendingInput: null })
      return pendingInput
    },
    takeReturnedInputs() {
      const { returnedInputs } = conversation.getState()
      conversation.setState({ returnedInputs: [] })
      return returnedInputs
    },
    async sendMessage(text, onFailure) {
      const { accepted, done } = store.send({ text })
      const result = await accepted
      if (result !== true) throw new Error(REJECTION_MESSAGES[result])
      void done.then((hasSucceeded) => {
        if (!hasSucceeded) onFailure?.()
      })
    },
    getLiveAnswer(messageId) {
      const { acceptedTurn: turn } = conversation
      return turn?.answerId === messageId ? turn.answer : null
    },
    model: conversation.ports.model,
    followups: conversation.ports.followups,
    research: background.research,
    receive: (threadId, messages) => appendReceivedMessages(conversation, threadId, messages),
    trackResult: background.track,
    async refresh() {
      const { threadId, isSending } = conversation.getState()
      if (!threadId || isSending) return false
      return reloadHistory(conversation, threadId).catch(() => false)
    },
    startAutoRefresh: () =>
      startChatBackgroundUpdates(conversation, {
        checks: background.checks,
        startNew: start,
        refreshFolders: foldersAndProjects.refreshFolders,
        refreshProject,
      }),
    linkEmailReview(threadId, runUuid, storedId) {
      const answerId = storedId ?? conversation.acceptedTurn?.requestId
      if (answerId)
        conversation.setState(({ emailReviews }) => ({
          emailReviews: { ...emailReviews, [threadId]: { runUuid, answerId } },
        }))
    },
    updateMessageFeedback: (messageId, feedback) =>
      conversation.changeMessage(messageId, () => ({ feedback })),
    showSidePanel: (sidePanel) => conversation.setState({ sidePanel }),
    openSplitView: (content) =>
      conversation.setState(({ splitView }) => ({
        splitView: isSameSplitViewContent(splitView, content) ? splitView : content,
      })),
    closeSplitView: () => conversation.setState({ splitView: null }),
  }
  return store
}

async function openConversation(
  conversation: Conversation,
  threadId: number,
): Promise<'gone' | null> {
  // Close the side panel on narrow screens, where it covers the messages.
  if (conversation.ports.isNarrow()) conversation.setState({ sidePanel: null })
  const { threadId: current, isSending, sidePanel, view } = conversation.getState()
  const listedThread = findThreadInLoadedLists(conversation, threadId)
  conversation.showChat()
  if (current === threadId && isSending) return null
  if (current !== threadId) {
    conversation.switchTo(threadId)
    conversation.listedThread = listedThread
    const belongsToLoadedProject =
      conversation.getState().project?.project.id === listedThread?.project_id
    const wasProjectVisible =
      sidePanel === 'project_context' || (view === 'project' && !conversation.ports.isNarrow())
    if (!belongsToLoadedProject) conversation.setState({ project: null })
    else if (wasProjectVisible) conversation.setState({ sidePanel: 'project_context' })
  }
  return loadHistory(conversation, threadId)
}

/**
 * Finds a conversation in the user's own list, or in the folder or project from which it's opened.
 */
function findThreadInLoadedLists(
  { getState, threads }: Conversation,
  threadId: number,
): ChatThread | null {
  const { folder, project } = getState()
  const matchesThreadId = ({ id }: ChatThread) => id === threadId
  const ownThread =
    threads.getState().threads.find(matchesThreadId) ?? folder?.threads.find(matchesThreadId)
  const projectThread = ownThread ? undefined : project?.threads.find(matchesThreadId)
  if (project && projectThread) return { ...projectThread, project_id: project.project.id }
  return ownThread ?? null
}

function startNewConversation(
  conversation: Conversation,
  startView: StartView = 'dashboard',
  filing: Filing = {},
): void {
  conversation.switchTo(null)
  const startRevision = conversation.getState().startRevision + 1
  conversation.showChat({ startView, filing, project: null, startRevision })
  conversation.returnUndeliveredToComposer(null)
}

/**
 * Whether two contents of the split view are the same. Opening the same content again then doesn't
 * cause a re-render.
 */
const isSameSplitViewContent = (a: SplitViewContent | null, b: SplitViewContent) =>
  a?.type === b.type && a.content === b.content && a.language === b.language && a.title === b.title

const REJECTION_MESSAGES: Record<RejectionReason, string> = {
  empty: 'There’s nothing to send.',
  'too-long': 'The message is too long.',
  'history-loading': 'The conversation is still loading. Try again in a moment.',
  superseded: 'Another message is being sent. Try again in a moment.',
  stopped: 'The message was stopped before it was sent.',
  left: 'The conversation was closed before the message was sent.',
}
