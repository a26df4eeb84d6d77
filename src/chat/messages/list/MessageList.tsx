import { useEffect, useState, type ReactNode } from 'react'
import { useChat } from '../../useChat.tsx'
import { watchBubbleColours } from '../motion/bubbleColours.ts'
import { StartScreen } from '../start/StartScreen.tsx'
import { useChatAvatar } from './useChatAvatar.ts'
import { useShownMessages } from './useShownMessages.ts'
import { VirtualMessages } from './VirtualMessages.tsx'
import './list.css'

/** The conversation, from its first message to the one that is being written. */
export function MessageList({ above }: { above?: ReactNode }) {
  const messages = useShownMessages()
  const visit = useChat((state) => state.visit)
  const arrivals = useChat((state) => state.arrivals)
  const isLoading = useChat((state) => state.historyLoading)
  // The list reads the size of what it scrolls in.
  const [scroller, setScroller] = useState<HTMLDivElement | null>(null)
  const avatarUrl = useChatAvatar()
  useEffect(watchBubbleColours, [])
  const sent = messages.findLast(({ message }) => message.locallySubmittedAt)?.key
  return (
    <div className="qv-thread-messages" ref={setScroller}>
      {messages.length === 0 && (
        <div className="qv-thread-empty">
          {above}
          {isLoading ? <LoadingLine /> : <StartScreen />}
        </div>
      )}
      {messages.length > 0 && scroller && (
        <VirtualMessages
          key={visit}
          scroller={scroller}
          above={above}
          messages={messages}
          avatarUrl={avatarUrl}
          newest={`${sent} ${arrivals}`}
        />
      )}
    </div>
  )
}

const LoadingLine = () => <output className="qv-thread-loading">Loading conversation…</output>
