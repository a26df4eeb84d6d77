import { lazyComponent } from '../lazyComponent.tsx'
import { MarkdownSource } from './MarkdownSource.tsx'

/** Renders Markdown from the service or the assistant. */
export const Markdown = lazyComponent(() => import('./MarkdownText.tsx'), MarkdownSource)
