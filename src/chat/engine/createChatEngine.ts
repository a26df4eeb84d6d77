import { sessionStore, STORAGE_KEYS } from '../../lib/storage.ts'
import { createBackgroundTaskTracker, type Background } from './background/background.ts'
import { appendReceivedMessages } from './background/appendReceivedMessages.ts'
import { startChatBackgroundUpdates } from './background/startChatBackgroundUpdates.ts'
import { createComposerInputActions } from './composerInput.ts'
import type { ChatStore } from './contract.ts'
import type { ChatPorts } from './ports.ts'
import { createConversationState } from './conversation.ts'
import { reloadHistory } from './history/history.ts'
import { handleExpiredSession } from '../../kit/context/index.ts'
import { parseNumericId } from '../../lib/read.ts'
import { createFolderAndProjectActions } from './threads/foldersAndProjects.ts'
import { createProjectRefresh } from './threads/projects.ts'
import { openConversation, startNewConversation } from './openConversation.ts'
import type { SplitViewContent } from './records.ts'
import { returnUndeliveredToComposer } from './sending/returnUndeliveredToComposer.ts'
import { sendChatMessage } from './sending/sendChatMessage.ts'
import { sendTextOrThrow } from './sending/sendTextOrThrow.ts'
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
  const startNew: ChatStore['startNew'] = (view, destination) =>
    startNewConversation(conversation, view, destination)
  return {
    ...foldersAndProjects,
    ...createThreadActions(conversation, { ...foldersAndProjects, startNew }),
    getState: conversation.getState,
    subscribe: conversation.subscribe,
    threads: conversation.threads,
    ...createComposerInputActions(conversation),
    send: (input) => sendChatMessage(conversation, input),
    sendText: (text, onFailure) => sendTextOrThrow(conversation, text, onFailure),
    stop: () => stopResponse(conversation),
    async open(threadId) {
      await openConversation(conversation, threadId)
    },
    async resume() {
      const threadId = parseNumericId(sessionStore.read(STORAGE_KEYS.thread))
      if (!threadId) returnUndeliveredToComposer(conversation, null)
      else if ((await openConversation(conversation, threadId)) === 'gone') startNew()
    },
    startNew,
    getFailedInput: conversation.unconfirmedMessages.getFailedInput,
    isSendingFiles: conversation.unconfirmedMessages.hasPendingUploads,
    getLiveAnswer(messageId) {
      const { currentTurn: turn } = conversation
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
        startNew,
        refreshFolders: foldersAndProjects.refreshFolders,
        refreshProject,
      }),
    linkEmailReview(threadId, runUuid, storedId) {
      const answerId = storedId ?? conversation.currentTurn?.requestId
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
}

/**
 * Whether two contents of the split view are the same. Opening the same content again then doesn't
 * cause a re-render.
 */
const isSameSplitViewContent = (a: SplitViewContent | null, b: SplitViewContent) =>
  a?.type === b.type && a.content === b.content && a.language === b.language && a.title === b.title
