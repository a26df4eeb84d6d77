import { useState, type ReactNode } from 'react'
import { lazyPiece, MissingCode } from '../../../kit/ui/index.ts'
import { useChat } from '../../useChat.tsx'
import '../../../kit/ui/text.css'
import './list.css'

/** All that draws messages: too much for the first load, in which there is none yet. */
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

/** Fetches the code that draws messages while the conversation itself is on its way. */
export const prepareMessageList = (): void => void VirtualMessages.load()

interface MessageListProps {
  above?: ReactNode
  /** What a conversation without messages shows. */
  start: ReactNode
}

/** The conversation, from its first message to the one that is being written. */
export function MessageList({ above, start }: MessageListProps) {
  const isEmpty = useChat((state) => state.messages.length === 0)
  const isLoading = useChat((state) => state.historyLoading)
  const visit = useChat((state) => state.visit)
  // The list reads the size of what it scrolls in.
  const [scroller, setScroller] = useState<HTMLElement | null>(null)
  return (
    <>
      {/* For those who listen: they hear nothing of a text that grows. */}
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
          // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- keys scroll what has the focus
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
