import { useState, type RefObject } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import { Button, confirmAction, ErrorNotices, IconButton, Spinner } from '../../../kit/ui/index.ts'
import { useChatHost, useChatStore } from '../../useChatState.tsx'
import { NotificationRow } from './NotificationRow.tsx'
import {
  deleteNotificationMessage,
  deleteMessageConversation,
  markAllMessagesAsRead,
  markMessageAsRead,
  getSenderPreferredOrFirstName,
  type BellMessage,
  type BellTab,
} from './bellMessages.ts'
import { useCardPositionAndClosing } from './useCardPositionAndClosing.ts'
import { useNotificationMessages } from './useNotificationMessages.ts'

export interface CardProps {
  isOpen: boolean
  bell: RefObject<HTMLButtonElement | null>
  onClose: () => void
  /** Called when the number of unread messages has changed. */
  onRefresh: () => void
}

const QUESTION = 'Delete this message? This also deletes its conversation and everything in it.'

const TABS: readonly { value: BellTab; label: string }[] = [
  { value: 'unread', label: 'Unread' },
  { value: 'all', label: 'All' },
]

/**
 * A card with messages to the user. It's unmounted when it closes, so it always opens with the
 * unread ones.
 */
export default function NotificationsCard({ isOpen, bell, onClose, onRefresh }: CardProps) {
  const [tab, setTab] = useState<BellTab>('unread')
  const chat = useChatStore()
  const host = useChatHost()
  const card = useCardPositionAndClosing(isOpen, bell, onClose)
  const { messages, change, ...list } = useNotificationMessages(tab, isOpen)
  const action = useActionRunner()
  const markAsReadInList = (shouldMark: (message: BellMessage) => boolean) =>
    change((current) =>
      current.map((message) =>
        message.read_at || !shouldMark(message)
          ? message
          : { ...message, read_at: new Date().toISOString() },
      ),
    )

  const markAllNotificationsAsRead = () =>
    action.run('read-all', async () => {
      await markAllMessagesAsRead()
      markAsReadInList(() => true)
      onRefresh()
    })
  const markAsRead = async (messageId: BellMessage['id']) => {
    try {
      await markMessageAsRead(messageId)
    } catch {
      // The message just stays unread.
      return
    }
    markAsReadInList(({ id }) => id === messageId)
    onRefresh()
  }
  const markAsReadAndOpenTarget = (message: BellMessage) => {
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
  }
  const deleteMessageAfterConfirmation = (message: BellMessage) => {
    const { id, recipient_thread_id: threadId } = message
    if (threadId && !confirmAction(QUESTION)) return
    void action.run(`delete ${id}`, getSenderPreferredOrFirstName(message), async () => {
      await deleteNotificationMessage(id)
      change((current) => current.filter((other) => other.id !== id))
      onRefresh()
      if (!threadId) return
      await deleteMessageConversation(threadId)
      await chat.forgetThread(threadId)
    })
  }
  return (
    <div
      ref={card}
      role="dialog"
      aria-label="Messages"
      tabIndex={-1}
      className="qv-bell-card qv-shape-container"
      data-qv-notifications-menu=""
    >
      <div className="qv-bell-header">
        <h2>Messages</h2>
        <div data-qv-panel-controls="">
          {messages.some((message) => !message.read_at) && (
            <Button
              tone="quiet"
              size="small"
              busy={action.isBusy('read-all')}
              onClick={markAllNotificationsAsRead}
            >
              Mark all read
            </Button>
          )}
          <IconButton
            icon="close"
            label="Close panel"
            title="Close"
            data-qv-panel-control="close"
            data-qv-shape-preserve=""
            onClick={onClose}
          />
        </div>
      </div>
      <div className="qv-bell-tabs" data-qv-tab-row="" data-qv-tab-container="">
        {TABS.map(({ value, label }) => (
          <button
            key={value}
            type="button"
            data-qv-flat-tab=""
            aria-pressed={tab === value}
            onClick={() => setTab(value)}
          >
            {label}
          </button>
        ))}
      </div>
      <ErrorNotices load={list} action={action} />
      {list.loading ? (
        <div className="qv-bell-wait" role="status" aria-label="Loading">
          <Spinner />
        </div>
      ) : messages.length > 0 ? (
        <ul aria-busy={list.refreshing}>
          {messages.map((message) => (
            <NotificationRow
              key={message.id}
              message={message}
              isLeaving={action.isBusy(`delete ${message.id}`)}
              onOpen={() => markAsReadAndOpenTarget(message)}
              onDelete={() => deleteMessageAfterConfirmation(message)}
            />
          ))}
        </ul>
      ) : (
        !list.error && <p>No messages</p>
      )}
    </div>
  )
}
