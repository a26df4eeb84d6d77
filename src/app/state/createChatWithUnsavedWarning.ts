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
  return {
    ...chat,
    open: (threadId) =>
      isConversationOpenWithMessages(threadId)
        ? chat.open(threadId)
        : confirmLeaveAndNavigate(() => chat.open(threadId)),
    startNew: (view, destination) =>
      void confirmLeaveAndNavigate(() => chat.startNew(view, destination)),
    openFolderView: (folderId) => confirmLeaveAndNavigate(() => chat.openFolderView(folderId)),
    openProjectView: (projectId) => confirmLeaveAndNavigate(() => chat.openProjectView(projectId)),
    closeView: () => void confirmLeaveAndNavigate(chat.closeView),
    send(input) {
      if (confirmLeaveToSend()) return chat.send(input)
      // The user stays on the page. `left` is the reason that restores the text in the message field
      // without showing an error.
      return { accepted: Promise.resolve('left'), done: Promise.resolve(false) }
    },
    async sendText(text, onFailure) {
      if (!confirmLeaveToSend()) throw new RequestError('Nothing was sent.', 'aborted')
      await chat.sendText(text, onFailure)
    },
  }

  /**
   * Asks about unsaved input, then calls `navigate` and waits until it has finished. Resolves
   * immediately if the user stays, or if a save has to finish before `navigate` is called.
   */
  async function confirmLeaveAndNavigate(navigate: () => unknown) {
    let navigation: unknown
    inputTracker.confirmLeave(() => {
      navigation = navigate()
    })
    await navigation
  }

  /** Asks about unsaved input if the message would open the conversation in place of the page. */
  function confirmLeaveToSend(): boolean {
    if (isConversationOpenWithMessages()) return true
    // Unlike other navigation, sending a message doesn't wait for pending saves.
    inputTracker.pendingLeave.cancel()
    if (!inputTracker.confirmClose()) return false
    inputTracker.discardAll()
    return true
  }

  /**
   * Returns whether the conversation is already open and has messages. In that case, opening it or
   * sending a message doesn't leave the current page.
   */
  function isConversationOpenWithMessages(threadId = chat.getState().threadId): boolean {
    const { view, threadId: openThreadId, messages } = chat.getState()
    return view === 'chat' && messages.length > 0 && openThreadId === threadId
  }
}
