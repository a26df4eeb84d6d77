import type { ChatStore } from '../../chat/index.ts'
import type { UnsavedInputTracker } from '../../kit/context/index.ts'
import { RequestError } from '../../lib/http.ts'

/**
 * Wraps the chat, so that everything that leads to another page asks about unsaved input on this
 * one first.
 */
export function askBeforeLeaving(typed: UnsavedInputTracker, chat: ChatStore): ChatStore {
  /** Resolves when the user has arrived, or at once if leaving has to wait for a save. */
  async function leave(go: () => unknown) {
    let going: unknown
    typed.confirmLeave(() => {
      going = go()
    })
    await going
  }
  /**
   * Returns whether the conversation is already open and has messages. A new message then doesn't
   * replace the current page.
   */
  const stays = (threadId = chat.getState().threadId) => {
    const { view, threadId: open, messages } = chat.getState()
    return view === 'chat' && messages.length > 0 && open === threadId
  }
  return {
    ...chat,
    open: (threadId) => (stays(threadId) ? chat.open(threadId) : leave(() => chat.open(threadId))),
    startNew: (view, filing) => void leave(() => chat.startNew(view, filing)),
    openFolderView: (folderId) => leave(() => chat.openFolderView(folderId)),
    openProjectView: (projectId) => leave(() => chat.openProjectView(projectId)),
    closeView: () => void leave(chat.closeView),
    send(input) {
      if (stays() || typed.confirmLeaveNow()) return chat.send(input)
      return { accepted: Promise.resolve('left'), done: Promise.resolve(false) }
    },
    async sendMessage(text, onLost) {
      if (!stays() && !typed.confirmLeaveNow())
        throw new RequestError('Nothing was sent.', 'aborted')
      await chat.sendMessage(text, onLost)
    },
  }
}
