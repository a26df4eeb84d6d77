import { useId, useState } from 'react'
import { IconButton } from '../../../kit/ui/index.ts'
import { getSenderPreferredOrFirstName, formatShortAge, type BellMessage } from './bellMessages.ts'

interface BellMessageRowProps {
  message: BellMessage
  isDeleting: boolean
  onOpen: () => void
  onDelete: () => void
}

export function BellMessageRow({ message, isDeleting, onOpen, onDelete }: BellMessageRowProps) {
  const textId = useId()
  const isUnread = !message.read_at
  // A click also expands the text, because a message without a link has nothing else to open.
  const [isExpanded, setExpanded] = useState(false)
  return (
    <li
      className="qv-bell-message-row"
      data-unread={isUnread || undefined}
      data-whole={isExpanded || undefined}
    >
      <button
        type="button"
        onClick={() => {
          setExpanded(!isExpanded)
          onOpen()
        }}
      >
        <span>
          <strong>{getSenderPreferredOrFirstName(message)}</strong>
          <small>{formatShortAge(message.created_at)}</small>
        </span>
        <span id={textId}>{message.message}</span>
      </button>
      <IconButton
        icon="delete"
        label="Delete message"
        aria-describedby={textId}
        className="qv-bell-message-dismiss"
        data-qv-row-action=""
        busy={isDeleting}
        onClick={onDelete}
      />
    </li>
  )
}
