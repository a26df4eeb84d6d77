import { useEffectEvent, useLayoutEffect, useRef, useState, type RefObject } from 'react'
import { useActionRunner, useLoad } from '../../../kit/data/index.ts'
import {
  Button,
  confirmAction,
  ErrorNotices,
  IconButton,
  getPageLayerStack,
  Spinner,
} from '../../../kit/ui/index.ts'
import { useChatHost, useChatStore } from '../../useChatState.tsx'
import { NotificationRow } from './NotificationRow.tsx'
import {
  deleteNotificationMessage,
  deleteMessageConversation,
  loadNotificationMessages,
  markAllMessagesAsRead,
  markMessageAsRead,
  getSenderPreferredOrFirstName,
  type BellMessage,
  type BellTab,
} from './bellMessages.ts'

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
  const markAsReadAndOpenTarget = (message: BellMessage) => {
    if (!message.read_at)
      void markMessageAsRead(message.id).then(
        () => {
          markAsReadInList(({ id }) => id === message.id)
          onRefresh()
        },
        () => {},
      )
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

/**
 * Loads the messages of a tab, such as the unread ones. While they are loading, or if that fails,
 * the previous messages stay visible.
 */
function useNotificationMessages(tab: BellTab, isOpen: boolean) {
  const list = useLoad(['bell', tab], (signal) => loadNotificationMessages(tab, signal), {
    // The card stays mounted if it's reopened during its closing animation. The messages are then
    // loaded again, too.
    enabled: isOpen,
  })
  const [visibleMessages, setVisibleMessages] = useState(list.data)
  if (list.data && list.data !== visibleMessages) setVisibleMessages(list.data)
  return {
    ...list,
    loading: list.loading && !visibleMessages?.length,
    messages: visibleMessages ?? [],
    change(update: (current: BellMessage[]) => BellMessage[]) {
      list.change(update)
      setVisibleMessages((current) => current && update(current))
    },
  }
}

/** Positions the card right below the header, and closes it with Escape or a click outside. */
function useCardPositionAndClosing(isOpen: boolean, bell: CardProps['bell'], onClose: () => void) {
  const card = useRef<HTMLDivElement>(null)
  const close = useEffectEvent(onClose)
  useLayoutEffect(() => {
    const element = card.current
    const opener = bell.current
    if (!isOpen || !element) return undefined
    const positionCardBelowHeader = () => {
      const header = document.getElementById('qv-app-header')
      const bottom = header?.getBoundingClientRect().bottom ?? 56
      element.style.setProperty('--qv-bell-top', `${bottom + 4}px`)
    }
    positionCardBelowHeader()
    window.addEventListener('resize', positionCardBelowHeader)
    element.focus({ preventScroll: true })
    const removeLayer = getPageLayerStack().add({
      element,
      anchor: opener,
      onClickOutside: () => close(),
      dimsPage: true,
      onEscape() {
        close()
        opener?.focus()
      },
    })
    return () => {
      removeLayer()
      window.removeEventListener('resize', positionCardBelowHeader)
      if (element.contains(document.activeElement)) opener?.focus()
    }
  }, [isOpen, bell])
  return card
}
