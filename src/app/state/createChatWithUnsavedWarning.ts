import type { ChatStore } from '../../chat/index.ts'
import type { UnsavedInputTracker } from '../../kit/context/index.ts'
import { RequestError } from '../../lib/http.ts'

/**
 * Wraps the chat store: functions that leave the current page first ask the user about unsaved
 * input on it.
 */
export function createChatWithUnsavedWarning(
  inputTracker: UnsavedInputTracker,
  chat: ChatStore,
): ChatStore {
  /**
   * Asks about unsaved input, then calls `navigate` and waits until it has finished. Resolves
   * immediately if the user stays, or if a save has to finish before `navigate` is called.
   */
  async function confirmUnsavedInputAndNavigate(navigate: () => unknown) {
    let navigation: unknown
    inputTracker.confirmLeave(() => {
      navigation = navigate()
    })
    await navigation
  }
  /**
   * Returns whether the conversation is already open and has messages. In that case, opening it or
   * sending a message doesn't leave the current page.
   */
  const isConversationOpenWithMessages = (threadId = chat.getState().threadId) => {
    const { view, threadId: openThreadId, messages } = chat.getState()
    return view === 'chat' && messages.length > 0 && openThreadId === threadId
  }
  return {
    ...chat,
    open: (threadId) =>
      isConversationOpenWithMessages(threadId)
        ? chat.open(threadId)
        : confirmUnsavedInputAndNavigate(() => chat.open(threadId)),
    startNew: (view, destination) =>
      void confirmUnsavedInputAndNavigate(() => chat.startNew(view, destination)),
    openFolderView: (folderId) =>
      confirmUnsavedInputAndNavigate(() => chat.openFolderView(folderId)),
    openProjectView: (projectId) =>
      confirmUnsavedInputAndNavigate(() => chat.openProjectView(projectId)),
    closeView: () => void confirmUnsavedInputAndNavigate(chat.closeView),
    send(input) {
      if (isConversationOpenWithMessages() || inputTracker.confirmLeaveNow())
        return chat.send(input)
      return { accepted: Promise.resolve('left'), done: Promise.resolve(false) }
    },
    async sendText(text, onFailure) {
      if (!isConversationOpenWithMessages() && !inputTracker.confirmLeaveNow())
        throw new RequestError('Nothing was sent.', 'aborted')
      await chat.sendText(text, onFailure)
    },
  }
}
