import { memo } from 'react'
import { formatDateWithOptions, parseTimeFromService } from '../../../lib/time.ts'
import type { WebsiteChatMessage } from '../chats.ts'

interface ChatMessageBubbleProps {
  message: WebsiteChatMessage
  visitorName: string
}

/**
 * A message of a conversation. Its content is always rendered as plain text, because visitors can
 * write anything.
 */
export const ChatMessageBubble = memo(function ChatMessageBubble(props: ChatMessageBubbleProps) {
  const { message, visitorName } = props
  const { role, content, created_at } = message
  const sender = role === 'visitor' ? visitorName : role === 'assistant' ? 'Quorvin' : 'System'
  return (
    <li className="qv-website-message" data-role={role}>
      <p>
        <b>{sender}</b> <time>{formatChatClock(created_at)}</time>
      </p>
      <div>{content}</div>
    </li>
  )
})

/** Formats the time of a message, for example as "3:07 PM". */
function formatChatClock(time: string): string {
  const date = parseTimeFromService(time, { ifNoZone: 'local' })
  return date ? formatDateWithOptions(date, { hour: 'numeric', minute: '2-digit' }) : ''
}
