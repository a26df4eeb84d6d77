/*
 * Renders Markdown from a tree that is parsed again only when the text changes, with footnote ids
 * unique to each instance.
 */
import { useId, useMemo } from 'react'
import { MarkdownBlocks } from './MarkdownBlocks.tsx'
import { parseMarkdown } from './tree.ts'

export default function MarkdownText({ text }: { text: string }) {
  const name = useId()
  const blocks = useMemo(() => parseMarkdown(text, { name }), [text, name])
  return (
    <div className="qv-md">
      <MarkdownBlocks blocks={blocks} />
    </div>
  )
}
