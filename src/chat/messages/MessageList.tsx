import { useLayoutEffect, useRef, type ReactNode } from 'react'
import type { ChatMessage } from '../engine/records.ts'
import { useChat } from '../useChat.tsx'
import { Message } from './Message.tsx'
import { followNewest } from './followNewest.ts'
import { StartScreen } from './StartScreen.tsx'

export function MessageList({ above }: { above?: ReactNode }) {
  const messages = useChat((state) => state.messages)
  const isLoading = useChat((state) => state.historyLoading)
  const arrivals = useChat((state) => state.arrivals)
  const scroller = useRef<HTMLDivElement>(null)
  const lastSent = messages.findLast((message) => message.locallySubmittedAt)?.id
  useLayoutEffect(() => {
    if (scroller.current) return followNewest(scroller.current)
  }, [lastSent, arrivals])

  return (
    <div className="qv-thread-messages" ref={scroller}>
      <div className="qv-thread-content">
        {above}
        {messages.filter(isShown).map((message) => (
          <Message key={message.id} message={message} />
        ))}
        {messages.length === 0 && (isLoading ? <LoadingLine /> : <StartScreen />)}
      </div>
    </div>
  )
}

/** In a shared conversation an answer stays hidden until it is sure that the assistant gives it. */
const isShown = ({ awaitingParticipation, content }: ChatMessage) =>
  !awaitingParticipation || content.trim() !== ''

const LoadingLine = () => <output className="qv-thread-loading">Loading conversation…</output>
