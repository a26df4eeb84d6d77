import { useState, type ReactNode } from 'react'
import { lazyPiece, MissingCode } from '../../../kit/ui/index.ts'
import { useChat } from '../../useChat.tsx'
import '../../../kit/ui/text.css'
import './list.css'

/**
 * Renders the messages. Its code is too large for the initial bundle, which doesn't need it yet.
 */
const VirtualMessages = lazyPiece(
  () => import('./VirtualMessages.tsx'),
  ({ above }) => (
    <div className="qv-thread-empty">
      {above}
      <LoadingLine />
    </div>
  ),
  (onRetry, failure) => (
    <MissingCode title="The conversation could not be loaded" failure={failure} onRetry={onRetry} />
  ),
)

const AnswerNews = lazyPiece(
  () => import('./AnswerNews.tsx'),
  () => null,
)

/** Loads the code that renders messages while the conversation itself is loading. */
export const prepareMessageList = (): void => void VirtualMessages.load()

interface MessageListProps {
  above?: ReactNode
  /** Displayed in a conversation without messages. */
  start: ReactNode
}

/** The conversation, from its first message to the answer that is streaming. */
export function MessageList({ above, start }: MessageListProps) {
  const isEmpty = useChat((state) => state.messages.length === 0)
  const isLoading = useChat((state) => state.historyLoading)
  const visit = useChat((state) => state.visit)
  // In state instead of a ref, because the list can only render when the element exists.
  const [scroller, setScroller] = useState<HTMLElement | null>(null)
  return (
    <>
      {/* For screen readers, which don't announce streaming text. */}
      <p role="status" className="qv-hidden-text">
        {!isEmpty && <AnswerNews />}
      </p>
      {isEmpty ? (
        <div className="qv-thread-messages">
          <div className="qv-thread-empty">
            {above}
            {isLoading ? <LoadingLine /> : start}
          </div>
        </div>
      ) : (
        <section
          className="qv-thread-messages"
          aria-label="Messages"
          // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- keys only scroll an element that has focus
          tabIndex={0}
          ref={setScroller}
        >
          {scroller && <VirtualMessages key={visit} scroller={scroller} above={above} />}
        </section>
      )}
    </>
  )
}

const LoadingLine = () => <output className="qv-thread-loading">Loading conversation…</output>
