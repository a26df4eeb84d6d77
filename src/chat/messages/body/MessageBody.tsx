import type { ReactNode } from 'react'
import { lazyPiece, WrittenText } from '../../../kit/ui/index.ts'
import type { ChatMessage } from '../../engine/records.ts'

interface MessageBodyProps {
  /** A finished answer. */
  message: ChatMessage
  /** What the list shows before the text, such as a banner. */
  children?: ReactNode
}

/** All that a finished answer says: its text, its cards, and what it asks of the user. */
export function MessageBody({ message, children }: MessageBodyProps) {
  return (
    <>
      {children}
      <FinishedAnswer message={message} />
    </>
  )
}

const FinishedAnswer = lazyPiece(
  () => import('./FinishedAnswer.tsx'),
  ({ message: { content, renderMode } }: { message: ChatMessage }) =>
    renderMode === 'system_notification_html' ? null : <WrittenText text={content} />,
)

interface StreamingMessageBodyProps {
  /** What has come so far, as the service sends it. */
  content: string
}

/** The text of an answer that is still coming. */
export const StreamingMessageBody = lazyPiece(
  async () => {
    // The finished answer takes its place at once.
    const [piece] = await Promise.all([import('./AnswerInProgress.tsx'), FinishedAnswer.load()])
    return piece
  },
  ({ content }: StreamingMessageBodyProps) => <WrittenText text={content} />,
)
