import type { ChatStore } from '../../chat/index.ts'
import type { TypedTexts } from '../../kit/context/index.ts'
import { RequestError } from '../../lib/http.ts'

/** The conversation, in which every way to another place asks about what is typed in this one. */
export function askingFirst(typed: TypedTexts, chat: ChatStore): ChatStore {
  const mayLeave = () => typed.mayLeave()
  /** A conversation stays where it is while it grows; all else gives way to it. */
  const stays = (threadId = chat.getState().threadId) => {
    const { view, threadId: open, messages } = chat.getState()
    return view === 'chat' && messages.length > 0 && open === threadId
  }
  return {
    ...chat,
    async open(threadId) {
      if (stays(threadId) || mayLeave()) await chat.open(threadId)
    },
    startNew(view, filing) {
      if (mayLeave()) chat.startNew(view, filing)
    },
    async openFolderView(folderId) {
      if (mayLeave()) await chat.openFolderView(folderId)
    },
    async openProjectView(projectId) {
      if (mayLeave()) await chat.openProjectView(projectId)
    },
    closeView() {
      if (mayLeave()) chat.closeView()
    },
    send(input) {
      if (stays() || mayLeave()) return chat.send(input)
      return { accepted: Promise.resolve('left'), done: Promise.resolve(false) }
    },
    async sendMessage(text, onLost) {
      if (!stays() && !mayLeave()) throw new RequestError('Nothing was sent.', 'aborted')
      await chat.sendMessage(text, onLost)
    },
  }
}
