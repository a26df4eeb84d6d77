import { handleExpiredSession } from '../../kit/context/index.ts'
import { parseNumericId } from '../../lib/read.ts'
import { sessionStore, STORAGE_KEYS } from '../../lib/storage.ts'
import { appendReceivedMessages } from './background/appendReceivedMessages.ts'
import { createBackgroundTaskTracker } from './background/background.ts'
import { startChatBackgroundUpdates } from './background/startChatBackgroundUpdates.ts'
import { createComposerInputActions } from './composerInput.ts'
import type { ChatStore } from './contract.ts'
import { createConversationState } from './conversation.ts'
import { reloadHistory } from './history/history.ts'
import { openConversation, startNewConversation } from './openConversation.ts'
import type { ChatPorts } from './ports.ts'
import type { SplitViewContent } from './records.ts'
import { returnUndeliveredToComposer } from './sending/returnUndeliveredToComposer.ts'
import { sendChatMessage } from './sending/sendChatMessage.ts'
import { sendTextOrThrow } from './sending/sendTextOrThrow.ts'
import { stopResponse } from './sending/stopResponse.ts'
import { createFolderAndProjectActions } from './threads/foldersAndProjects.ts'
import { createProjectRefresh } from './threads/projects.ts'
import { createThreadActions } from './threads/threadActions.ts'

/**
 * Creates the chat engine of a page, which manages the open conversation. `ports` connects it to
 * other features, such as voice output.
 */
export function createChatEngine({
  goToSignIn = handleExpiredSession,
  ...ports
}: ChatPorts): ChatStore {
  const conversation = createConversationState({ goToSignIn, ...ports })
  const backgroundTasks = createBackgroundTaskTracker(conversation)
  conversation.background ??= backgroundTasks
  const foldersAndProjects = createFolderAndProjectActions(conversation)
  const refreshProject = createProjectRefresh(conversation)
  const startNew: ChatStore['startNew'] = (view, destination) =>
    startNewConversation(conversation, view, destination)

  return {
    getState: conversation.getState,
    subscribe: conversation.subscribe,

    // The open conversation
    async open(threadId) {
      await openConversation(conversation, threadId)
    },
    async resume() {
      const threadId = parseNumericId(sessionStore.read(STORAGE_KEYS.thread))
      if (!threadId) returnUndeliveredToComposer(conversation, null)
      else if ((await openConversation(conversation, threadId)) === 'gone') startNew()
    },
    startNew,
    async refresh() {
      const { threadId, isSending } = conversation.getState()
      if (!threadId || isSending) return false
      return reloadHistory(conversation, threadId).catch(() => false)
    },

    // Lists of conversations, folders and projects
    threads: conversation.threads,
    ...createThreadActions(conversation, { ...foldersAndProjects, startNew }),
    ...foldersAndProjects,

    // Messages and their answers
    send: (input) => sendChatMessage(conversation, input),
    sendText: (text, onFailure) => sendTextOrThrow(conversation, text, onFailure),
    stop: () => stopResponse(conversation),
    getFailedInput: conversation.unconfirmedMessages.getFailedInput,
    isSendingFiles: conversation.unconfirmedMessages.hasPendingUploads,
    getLiveAnswer(messageId) {
      const { currentTurn: turn } = conversation
      return turn?.answerId === messageId ? turn.answer : null
    },
    updateMessageFeedback: (messageId, feedback) =>
      conversation.changeMessage(messageId, () => ({ feedback })),
    model: conversation.ports.model,
    followups: conversation.ports.followups,

    // Input that the composer inserts into the message field
    ...createComposerInputActions(conversation),

    // Background updates
    startAutoRefresh: () =>
      startChatBackgroundUpdates(conversation, {
        checks: backgroundTasks.checks,
        startNew,
        refreshFolders: foldersAndProjects.refreshFolders,
        refreshProject,
      }),
    receive: (threadId, messages) => appendReceivedMessages(conversation, threadId, messages),
    trackResult: backgroundTasks.track,
    research: backgroundTasks.research,
    linkEmailReview(threadId, runUuid, storedId) {
      const answerId = storedId ?? conversation.currentTurn?.requestId
      if (answerId)
        conversation.setState(({ emailReviews }) => ({
          emailReviews: { ...emailReviews, [threadId]: { runUuid, answerId } },
        }))
    },

    // Panels next to the conversation
    showSidePanel: (sidePanel) => conversation.setState({ sidePanel }),
    openSplitView: (content) =>
      conversation.setState(({ splitView }) => ({
        splitView: isSameSplitViewContent(splitView, content) ? splitView : content,
      })),
    closeSplitView: () => conversation.setState({ splitView: null }),
  }
}

/**
 * Whether two contents of the split view are the same. Opening the same content again then doesn't
 * cause a re-render.
 */
const isSameSplitViewContent = (a: SplitViewContent | null, b: SplitViewContent) =>
  a?.type === b.type && a.content === b.content && a.language === b.language && a.title === b.title
