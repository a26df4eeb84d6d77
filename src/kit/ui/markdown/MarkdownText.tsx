import ReactMarkdown from 'react-markdown'
import remarkGfm from 'remark-gfm'
import { safeAddress, textPieces } from './pieces.tsx'

const PLUGINS = [remarkGfm]

/** Markup inside the text is dropped by the renderer. */
export default function MarkdownText({ text }: { text: string }) {
  return (
    <div className="qv-md">
      <ReactMarkdown remarkPlugins={PLUGINS} components={textPieces} urlTransform={safeAddress}>
        {text}
      </ReactMarkdown>
    </div>
  )
}
