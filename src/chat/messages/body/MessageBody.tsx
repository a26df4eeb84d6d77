import type { ReactNode } from 'react'
import type { ChatMessage } from '../../engine/records.ts'
import { useMarkdown } from './useMarkdown.ts'
import '../../../kit/ui/markdown/markdown.css'

interface MessageBodyProps {
  /** A finished answer. */
  message: ChatMessage
  /** What the list shows before the text, such as a banner. */
  children?: ReactNode
}

/** All that a finished answer says: its text, its cards, and what it asks of the user. */
export function MessageBody({ message, children }: MessageBodyProps) {
  const markdown = useMarkdown()
  if (!message.content && !children) return null
  return (
    <div className="qv-md">
      {children}
      {markdown ? (
        <markdown.Markdown text={message.content} />
      ) : (
        <div className="qv-md-plain">{message.content}</div>
      )}
    </div>
  )
}
