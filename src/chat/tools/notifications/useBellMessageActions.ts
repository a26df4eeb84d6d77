import { useActionRunner } from '../../../kit/data/index.ts'
import { confirmAction } from '../../../kit/ui/index.ts'
import { useChatHost, useChatStore } from '../../useChatState.tsx'
import {
  deleteMessageConversation,
  deleteBellMessage,
  getSenderPreferredOrFirstName,
  markAllMessagesAsRead,
  markMessageAsRead,
  type BellMessage,
} from './bellMessages.ts'

interface BellMessageActionsOptions {
  /** Changes the displayed messages. */
  changeMessages: (update: (current: BellMessage[]) => BellMessage[]) => void
  /** Closes the card with the messages. */
  onClose: () => void
  /** Called when the number of unread messages has changed. */
  onUnreadCountChange: () => void
}

/** Returns what the user can do with the messages in the notifications card. */
export function useBellMessageActions(options: BellMessageActionsOptions) {
  const { changeMessages, onClose, onUnreadCountChange } = options
  const chat = useChatStore()
  const host = useChatHost()
  const action = useActionRunner()

  const markAsReadInList = (shouldMark: (message: BellMessage) => boolean) =>
    changeMessages((current) =>
      current.map((message) =>
        message.read_at || !shouldMark(message)
          ? message
          : { ...message, read_at: new Date().toISOString() },
      ),
    )

  async function markAsRead(messageId: BellMessage['id']) {
    try {
      await markMessageAsRead(messageId)
    } catch {
      // The message just stays unread.
      return
    }
    markAsReadInList(({ id }) => id === messageId)
    onUnreadCountChange()
  }

  return {
    action,

    markAllAsRead: () =>
      action.run('read-all', async () => {
        await markAllMessagesAsRead()
        markAsReadInList(() => true)
        onUnreadCountChange()
      }),

    /** Marks a message as read, and opens the service request or conversation that it's about. */
    openMessage(message: BellMessage) {
      if (!message.read_at) void markAsRead(message.id)
      const { link_type: type, link_id: requestId, recipient_thread_id: threadId } = message
      if (type === 'service_request' && requestId)
        host.open('service_requests', { initialRequestId: requestId })
      else if (threadId) host.openConversation(threadId)
      else return
      // Move the focus to the content that the message has opened, so that keyboard users can
      // continue there.
      document.querySelector('main')?.focus({ preventScroll: true })
      onClose()
    },

    /** Deletes a message and its conversation. Asks first if there is a conversation. */
    deleteMessage(message: BellMessage) {
      const { id, recipient_thread_id: threadId } = message
      if (threadId && !confirmAction(QUESTION)) return
      const titleInErrors = getSenderPreferredOrFirstName(message)
      void action.run(`delete ${id}`, titleInErrors, async () => {
        await deleteBellMessage(id)
        changeMessages((current) => current.filter((other) => other.id !== id))
        onUnreadCountChange()
        if (!threadId) return
        await deleteMessageConversation(threadId)
        await chat.forgetThread(threadId)
      })
    },
  }
}

const QUESTION = 'Delete this message? This also deletes its conversation and everything in it.'
