import { lazyComponent, MarkdownSource } from '../../../kit/ui/index.ts'
import type { ChatMessage } from '../../engine/records.ts'

/** The content of a finished answer: text, cards, and questions to the user. */
export const MessageBody = lazyComponent(
  () => import('./FinishedAnswer.tsx'),
  ({ message: { content, renderMode } }: { message: ChatMessage }) =>
    renderMode === 'system_notification_html' ? null : <MarkdownSource text={content} />,
)

interface StreamingMessageBodyProps {
  /** The part of the answer's text that has arrived so far. */
  content: string
}

/** The text of a streaming answer. */
export const StreamingMessageBody = lazyComponent(
  async () => {
    // Also load the code that renders finished answers. It's needed as soon as this answer is
    // complete.
    const [piece] = await Promise.all([import('./AnswerInProgress.tsx'), MessageBody.load()])
    return piece
  },
  ({ content }: StreamingMessageBodyProps) => <MarkdownSource text={content} />,
)
