import { NotebookPen, Megaphone, Send, Users } from 'lucide-react'
import { alertUser } from '../../../kit/ui/index.ts'
import { session } from '../../../lib/session.ts'
import { findOpenThread } from '../../engine/findOpenThread.ts'
import { isUnknownToService, type ActionSubject, type MessageAction } from './action.ts'

export const addProjectNote: MessageAction = {
  label: 'Add as Project Note',
  icon: <NotebookPen />,
  isOffered: isAnswer,
  run(subject) {
    const assistantMessageId = savedId(subject, 'Add as Project Note')
    if (assistantMessageId) subject.host.show({ name: 'project_note', assistantMessageId })
  },
}

export const saveToCampaign: MessageAction = {
  label: 'Save to Campaign',
  icon: <Megaphone />,
  run({ message, chat, host }) {
    const { content, storedId: messageId } = message
    const { threadId } = chat.getState()
    host.show({ name: 'save_to_campaign', content, messageId, threadId })
  },
}

export const shareResponse: MessageAction = {
  label: 'Share this Response',
  icon: <Send />,
  isOffered: isAnswer,
  run(subject) {
    const assistantMessageId = savedId(subject, 'Share this response')
    if (assistantMessageId) subject.host.show({ name: 'share_response', assistantMessageId })
  },
}

/**
 * Only the owner can share a conversation. Conversations in a project are available to its members
 * anyway.
 */
export const shareThread: MessageAction = {
  label: 'Share this thread',
  icon: <Users />,
  isOffered: (subject) => ownThread(subject) !== undefined,
  run(subject) {
    const thread = ownThread(subject)
    if (!thread) return
    const title = thread.title || 'Untitled conversation'
    subject.host.show({ name: 'share_thread', threadId: thread.id, title })
  },
}

function isAnswer({ message, question }: ActionSubject): boolean {
  return Boolean(question()) && !isUnknownToService(message)
}

/** Returns the stored ID of the answer. While there is none, an alert asks the user to wait. */
function savedId({ message }: ActionSubject, action: string): number | null {
  const { storedId } = message
  if (!storedId)
    alertUser(`This answer is still being saved. Wait a moment, then choose ${action} again.`)
  return storedId
}

function ownThread({ chat }: ActionSubject) {
  const thread = findOpenThread(chat)
  const isOwn = thread?.user_id === session().user?.id && !thread?.project_id
  return isOwn ? thread : undefined
}
