import { useState, type ReactNode } from 'react'
import { lazyComponent, CodeLoadError } from '../../../kit/ui/index.ts'
import { useChatState } from '../../useChatState.tsx'
import '../../../kit/ui/text.css'
import './list.css'

/**
 * Renders the messages. Its code is too large for the initial bundle, which doesn't need it yet.
 */
const VirtualMessages = lazyComponent(
  () => import('./VirtualMessages.tsx'),
  ({ header }) => (
    <div className="qv-thread-empty">
      {header}
      <LoadingLine />
    </div>
  ),
  (onRetry, failure) => (
    <CodeLoadError
      title="The conversation could not be loaded"
      failure={failure}
      onRetry={onRetry}
    />
  ),
)

const MessageAnnouncer = lazyComponent(
  () => import('./MessageAnnouncer.tsx'),
  () => null,
)

/** Loads the code that renders messages while the conversation itself is loading. */
export const preloadMessageList = (): void => void VirtualMessages.load()

interface MessageListProps {
  header?: ReactNode
  /** Content that is displayed as long as the conversation has no messages. */
  emptyState: ReactNode
}

/** The conversation, from its first message to the answer that is streaming. */
export function MessageList({ header, emptyState }: MessageListProps) {
  const isEmpty = useChatState((state) => state.messages.length === 0)
  const isLoading = useChatState((state) => state.historyLoading)
  const visitCount = useChatState((state) => state.visitCount)
  // Keep the scroll container in state instead of a ref, because the list can only render when the
  // element exists.
  const [scroller, setScroller] = useState<HTMLElement | null>(null)
  return (
    <>
      {/* For screen readers, which don't announce streaming text. */}
      <p role="status" className="qv-hidden-text">
        {!isEmpty && <MessageAnnouncer />}
      </p>
      {isEmpty ? (
        <div className="qv-thread-messages" data-empty="">
          <div className="qv-thread-empty">
            {header}
            {isLoading ? <LoadingLine /> : emptyState}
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
          {scroller && <VirtualMessages key={visitCount} scroller={scroller} header={header} />}
        </section>
      )}
    </>
  )
}

const LoadingLine = () => <output className="qv-thread-loading">Loading conversation…</output>
