import { lazyPiece, WrittenText } from '../../../kit/ui/index.ts'
import type { ChatMessage } from '../../engine/records.ts'

/** The content of a finished answer: text, cards, and questions to the user. */
export const MessageBody = lazyPiece(
  () => import('./FinishedAnswer.tsx'),
  ({ message: { content, renderMode } }: { message: ChatMessage }) =>
    renderMode === 'system_notification_html' ? null : <WrittenText text={content} />,
)

interface StreamingMessageBodyProps {
  /** The text received so far. */
  content: string
}

/** The text of a streaming answer. */
export const StreamingMessageBody = lazyPiece(
  async () => {
    // Also load the finished answer, which replaces this component immediately.
    const [piece] = await Promise.all([import('./AnswerInProgress.tsx'), MessageBody.load()])
    return piece
  },
  ({ content }: StreamingMessageBodyProps) => <WrittenText text={content} />,
)
