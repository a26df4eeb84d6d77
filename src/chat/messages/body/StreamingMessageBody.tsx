import { lazyPiece } from '../../../kit/ui/index.ts'

interface StreamingMessageBodyProps {
  /** What has come so far, as the service sends it. */
  content: string
}

/** The text of an answer that is still coming. */
export const StreamingMessageBody = lazyPiece(
  () => import('./AnswerInProgress.tsx'),
  ({ content }: StreamingMessageBodyProps) => <div className="qv-md qv-md-plain">{content}</div>,
)
