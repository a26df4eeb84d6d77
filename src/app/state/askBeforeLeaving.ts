import type { ChatStore } from '../../chat/index.ts'
import type { UnsavedInputTracker } from '../../kit/context/index.ts'
import { RequestError } from '../../lib/http.ts'

/** The conversation, in which every way to another place asks about what is typed in this one. */
export function askBeforeLeaving(typed: UnsavedInputTracker, chat: ChatStore): ChatStore {
  /** Ends when the user is there, or has to wait for what is being saved here. */
  async function leave(go: () => unknown) {
    let going: unknown
    typed.confirmLeave(() => {
      going = go()
    })
    await going
  }
  /** A conversation stays where it is while it grows; all else gives way to it. */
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
