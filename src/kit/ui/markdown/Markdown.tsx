import { lazyPiece } from '../lazyPiece.tsx'
import { WrittenText } from './WrittenText.tsx'

/** Renders Markdown from the service or the assistant. */
export const Markdown = lazyPiece(() => import('./MarkdownText.tsx'), WrittenText)
