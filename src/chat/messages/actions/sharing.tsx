import { NotebookPen, Megaphone, Send, Users } from 'lucide-react'
import { alertUser } from '../../../kit/ui/index.ts'
import { getSession } from '../../../lib/session.ts'
import { findOpenThread } from '../../engine/findOpenThread.ts'
import { isUnknownToService, type ActionContext, type MessageAction } from './action.ts'

export const addProjectNote: MessageAction = {
  label: 'Add as Project Note',
  icon: <NotebookPen />,
  isOffered: isAnswerKnownToService,
  run(context) {
    const assistantMessageId = getStoredMessageIdOrAlert(context, 'Add as Project Note')
    if (assistantMessageId) context.host.showDialog({ name: 'project_note', assistantMessageId })
  },
}

export const saveToCampaign: MessageAction = {
  label: 'Save to Campaign',
  icon: <Megaphone />,
  run({ message, chat, host }) {
    const { content, storedId: messageId } = message
    const { threadId } = chat.getState()
    host.showDialog({ name: 'save_to_campaign', content, messageId, threadId })
  },
}

export const shareResponse: MessageAction = {
  label: 'Share this Response',
  icon: <Send />,
  isOffered: isAnswerKnownToService,
  run(context) {
    const assistantMessageId = getStoredMessageIdOrAlert(context, 'Share this response')
    if (assistantMessageId) context.host.showDialog({ name: 'share_response', assistantMessageId })
  },
}

/**
 * Shares the whole conversation with other users. Only offered to its owner, and not in projects,
 * whose members can already read it.
 */
export const shareThread: MessageAction = {
  label: 'Share this thread',
  icon: <Users />,
  isOffered: (context) => findOwnOpenThreadOutsideProjects(context) !== undefined,
  run(context) {
    const thread = findOwnOpenThreadOutsideProjects(context)
    if (!thread) return
    const title = thread.title || 'Untitled conversation'
    context.host.showDialog({ name: 'share_thread', threadId: thread.id, title })
  },
}

/**
 * Whether the message is an answer to a question, and the service has it, even if it's still being
 * saved.
 */
function isAnswerKnownToService({ message, question }: ActionContext): boolean {
  return Boolean(question()) && !isUnknownToService(message)
}

/** Returns the stored ID of the answer. While there is none, an alert asks the user to wait. */
function getStoredMessageIdOrAlert({ message }: ActionContext, actionLabel: string): number | null {
  const { storedId } = message
  if (!storedId)
    alertUser(`This answer is still being saved. Wait a moment, then choose ${actionLabel} again.`)
  return storedId
}

function findOwnOpenThreadOutsideProjects({ chat }: ActionContext) {
  const thread = findOpenThread(chat)
  const isOwn = thread?.user_id === getSession().user?.id && !thread?.project_id
  return isOwn ? thread : undefined
}
