import { Button } from '../../../kit/ui/index.ts'
import { useChat, useChatStore } from '../../useChat.tsx'

/** The way out when the messages of a conversation couldn't be loaded. */
export function LoadAgain() {
  const chat = useChatStore()
  const threadId = useChat((state) => state.threadId)
  const isLoading = useChat((state) => state.historyLoading)
  return (
    <Button
      size="small"
      busy={isLoading}
      className="qv-load-again"
      onClick={() => threadId && void chat.open(threadId)}
    >
      Try again
    </Button>
  )
}

/** The same when the conversation is gone. What is written goes along. */
export function BeginAnew() {
  const chat = useChatStore()
  return (
    <Button size="small" icon="add" className="qv-load-again" onClick={() => chat.startNew('chat')}>
      New Chat
    </Button>
  )
}
