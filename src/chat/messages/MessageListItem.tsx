import { Settings } from 'lucide-react'
import { memo } from 'react'
import type { ChatMessage } from '../engine/records.ts'
import { FollowupAdditionItem } from '../tools/followups/FollowupAdditionItem.tsx'
import { AssistantMessage } from './answer/AssistantMessage.tsx'
import { MessageErrorBoundary } from './answer/MessageErrorBoundary.tsx'
import { getMessageKey } from './list/useDisplayedMessages.ts'
import { EntryReveal } from './motion/EntryReveal.tsx'
import { UserMessage } from './question/UserMessage.tsx'

interface MessageListItemProps {
  message: ChatMessage
  /** The assistant's avatar. Null if it isn't displayed. */
  avatarUrl: string | null
}

/** One entry of the message list. It only re-renders when its own message changes. */
export const MessageListItem = memo(function MessageListItem(props: MessageListItemProps) {
  const { message } = props
  return (
    <EntryReveal entryKey={getMessageKey(message)} enteredAt={message.locallySubmittedAt}>
      <MessageErrorBoundary>
        <MessageByRole {...props} />
      </MessageErrorBoundary>
    </EntryReveal>
  )
})

function MessageByRole({ message, avatarUrl }: MessageListItemProps) {
  if (message.followupEntry) return <FollowupAdditionItem entry={message.followupEntry} />
  if (message.role === 'user') return <UserMessage message={message} />
  if (message.role === 'assistant')
    return <AssistantMessage message={message} avatarUrl={avatarUrl} />
  return (
    <p className="qv-chat-system">
      <Settings size={14} aria-hidden />
      <span>{message.content}</span>
    </p>
  )
}
