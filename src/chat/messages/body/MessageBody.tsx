import { lazyPiece, WrittenText } from '../../../kit/ui/index.ts'
import type { ChatMessage } from '../../engine/records.ts'

/** All that a finished answer says: its text, its cards, and what it asks of the user. */
export const MessageBody = lazyPiece(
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
    const [piece] = await Promise.all([import('./AnswerInProgress.tsx'), MessageBody.load()])
    return piece
  },
  ({ content }: StreamingMessageBodyProps) => <WrittenText text={content} />,
)
