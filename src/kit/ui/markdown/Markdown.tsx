import { lazyPiece } from '../lazyPiece.tsx'
import './markdown.css'

/** A text with Markdown in it, from the service or the assistant. */
export const Markdown = lazyPiece(
  () => import('./MarkdownText.tsx'),
  ({ text }: { text: string }) => <div className="qv-md qv-md-plain">{text}</div>,
)
