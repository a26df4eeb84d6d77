import { Button } from '../../../kit/ui/index.ts'
import { useChatState, useChatStore } from '../../useChatState.tsx'

/** Button to try again if the messages of a conversation couldn't be loaded. */
export function ReloadConversationButton() {
  const chat = useChatStore()
  const threadId = useChatState((state) => state.threadId)
  const isLoading = useChatState((state) => state.historyLoading)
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

/**
 * Button to start a new conversation if this one no longer exists. The text in the composer is
 * kept.
 */
export function NewChatButton() {
  const chat = useChatStore()
  return (
    <Button size="small" icon="add" className="qv-load-again" onClick={() => chat.startNew('chat')}>
      New Chat
    </Button>
  )
}
