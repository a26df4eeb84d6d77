import { lazyPiece } from '../lazyPiece.tsx'
import { WrittenText } from './WrittenText.tsx'

/** A text with Markdown in it, from the service or the assistant. */
export const Markdown = lazyPiece(() => import('./MarkdownText.tsx'), WrittenText)
