import { useEffect, useLayoutEffect, useRef } from 'react'
import type { ChatMessage } from '../engine/records.ts'
import { useChat } from '../useChat.tsx'
import { loadMarkdown } from './AnswerBody.tsx'
import { followNewest } from './followNewest.ts'
import { Message } from './Message.tsx'
import { StartScreen } from './StartScreen.tsx'

export function MessageList() {
  const messages = useChat((state) => state.messages)
  const isLoading = useChat((state) => state.historyLoading)
  const visit = useChat((state) => state.visit)
  const scroller = useRef<HTMLElement>(null)
  const lastSent = messages.findLast((message) => message.locallySubmittedAt)?.id
  useLayoutEffect(() => {
    if (scroller.current) return followNewest(scroller.current)
  }, [visit, lastSent])
  useEffect(() => void loadMarkdown(), [])

  return (
    <section
      className="qv-thread-messages"
      aria-label="Conversation"
      // What scrolls must take the focus for the keyboard to scroll it.
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
      tabIndex={0}
      ref={scroller}
    >
      <div className="qv-thread-content">
        {messages.filter(isShown).map((message) => (
          <Message key={message.id} message={message} />
        ))}
        {messages.length === 0 && (isLoading ? <LoadingLine /> : <StartScreen />)}
      </div>
    </section>
  )
}

/** In a shared conversation an answer stays hidden until it is sure that the assistant gives it. */
const isShown = ({ awaitingParticipation, content }: ChatMessage) =>
  !awaitingParticipation || content.trim() !== ''

const LoadingLine = () => <output className="qv-thread-loading">Loading conversation…</output>
