import { useId, useState } from 'react'
import { IconButton } from '../../../kit/ui/index.ts'
import { senderOf, shortAge, type BellMessage } from './bellMessages.ts'

interface MessageRowProps {
  message: BellMessage
  isLeaving: boolean
  onOpen: () => void
  onDelete: () => void
}

export function MessageRow({ message, isLeaving, onOpen, onDelete }: MessageRowProps) {
  const words = useId()
  const isUnread = !message.read_at
  // A message that doesn't link to anything is expanded to read it here.
  const [isWhole, setWhole] = useState(false)
  return (
    <li
      className="qv-bell-message-row"
      data-unread={isUnread || undefined}
      data-whole={isWhole || undefined}
    >
      <button
        type="button"
        onClick={() => {
          setWhole(!isWhole)
          onOpen()
        }}
      >
        <span>
          <strong>{senderOf(message)}</strong>
          <small>{shortAge(message.created_at)}</small>
        </span>
        <span id={words}>{message.message}</span>
      </button>
      <IconButton
        icon="delete"
        label="Delete message"
        aria-describedby={words}
        className="qv-bell-message-dismiss"
        data-qv-row-action=""
        busy={isLeaving}
        onClick={onDelete}
      />
    </li>
  )
}
