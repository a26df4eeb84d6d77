import { useState } from 'react'
import { MarkdownBlocks } from '../../../kit/ui/markdown/MarkdownBlocks.tsx'
import { createGrowingMarkdown } from './text/growingMarkdown.ts'

/** Draws a text that grows: blocks that are finished are neither read nor drawn again. */
export default function GrowingText({ content }: { content: string }) {
  const [read] = useState(createGrowingMarkdown)
  return (
    <div className="qv-md">
      <MarkdownBlocks blocks={read(content)} />
    </div>
  )
}
