import { useState, type RefObject } from 'react'
import { Button, ErrorNotices, IconButton, Spinner } from '../../../kit/ui/index.ts'
import { BellMessageRow } from './BellMessageRow.tsx'
import type { BellTab } from './bellMessages.ts'
import { useCardPositionAndClosing } from './useCardPositionAndClosing.ts'
import { useBellMessageActions } from './useBellMessageActions.ts'
import { useBellMessages } from './useBellMessages.ts'

export interface CardProps {
  /** False during the closing animation. */
  isOpen: boolean
  bell: RefObject<HTMLButtonElement | null>
  onClose: () => void
  /** Called when the number of unread messages has changed. */
  onUnreadCountChange: () => void
}

const TABS: readonly { value: BellTab; label: string }[] = [
  { value: 'unread', label: 'Unread' },
  { value: 'all', label: 'All' },
]

/**
 * A card with messages to the user. After its closing animation, it's unmounted, so it always opens
 * with the unread ones. Most `data-qv` attributes are for the service's own style sheets.
 */
export default function NotificationsCard({
  isOpen,
  bell,
  onClose,
  onUnreadCountChange,
}: CardProps) {
  const [tab, setTab] = useState<BellTab>('unread')
  const cardRef = useCardPositionAndClosing(isOpen, bell, onClose)
  const { messages, change, ...list } = useBellMessages(tab, isOpen)
  const { action, markAllAsRead, openMessage, deleteMessage } = useBellMessageActions({
    changeMessages: change,
    onClose,
    onUnreadCountChange,
  })
  return (
    <div
      ref={cardRef}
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
              onClick={markAllAsRead}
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
      <ErrorNotices loadState={list} actionRunner={action} />
      {list.loading ? (
        <div className="qv-bell-wait" role="status" aria-label="Loading">
          <Spinner />
        </div>
      ) : messages.length > 0 ? (
        <ul aria-busy={list.refreshing}>
          {messages.map((message) => (
            <BellMessageRow
              key={message.id}
              message={message}
              isDeleting={action.isBusy(`delete ${message.id}`)}
              onOpen={() => openMessage(message)}
              onDelete={() => deleteMessage(message)}
            />
          ))}
        </ul>
      ) : (
        !list.error && <p>No messages</p>
      )}
    </div>
  )
}
