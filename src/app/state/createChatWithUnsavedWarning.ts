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
   * Resolves when `navigate` has finished. Resolves immediately if there is no navigation yet,
   * because the user stays or a save has to end first.
   */
  async function confirmAndLeave(navigate: () => unknown) {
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
  const isCurrentConversation = (threadId = chat.getState().threadId) => {
    const { view, threadId: open, messages } = chat.getState()
    return view === 'chat' && messages.length > 0 && open === threadId
  }
  return {
    ...chat,
    open: (threadId) =>
      isCurrentConversation(threadId)
        ? chat.open(threadId)
        : confirmAndLeave(() => chat.open(threadId)),
    startNew: (view, filing) => void confirmAndLeave(() => chat.startNew(view, filing)),
    openFolderView: (folderId) => confirmAndLeave(() => chat.openFolderView(folderId)),
    openProjectView: (projectId) => confirmAndLeave(() => chat.openProjectView(projectId)),
    closeView: () => void confirmAndLeave(chat.closeView),
    send(input) {
      if (isCurrentConversation() || inputTracker.confirmLeaveNow()) return chat.send(input)
      return { accepted: Promise.resolve('left'), done: Promise.resolve(false) }
    },
    async sendMessage(text, onLost) {
      if (!isCurrentConversation() && !inputTracker.confirmLeaveNow())
        throw new RequestError('Nothing was sent.', 'aborted')
      await chat.sendMessage(text, onLost)
    },
  }
}
