import { useMarkdown } from './useMarkdown.ts'
import '../../../kit/ui/markdown/markdown.css'

/** The text of an answer that is still coming, as the service sends it. */
export function StreamingMessageBody({ content }: { content: string }) {
  const markdown = useMarkdown()
  if (!content) return null
  if (!markdown) return <div className="qv-md-plain">{content}</div>
  return (
    <div className="qv-md">
      <markdown.GrowingMarkdown text={content} />
    </div>
  )
}
