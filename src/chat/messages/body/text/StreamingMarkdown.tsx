import { memo, useState } from 'react'
import { MarkdownBlocks, type MarkdownParts } from '../../../../kit/ui/markdown/MarkdownBlocks.tsx'
import { createStreamArrivalPlugin } from './streamArrivals.tsx'
import { createStreamingMarkdownTreeParser } from './trees.ts'

interface StreamingMarkdownProps {
  text: string
  /**
   * Markdown link definitions from earlier parts of the answer, such as `[1]: https://…`. Links in
   * `text` can refer to them.
   */
  definitions: string
  parts: MarkdownParts
  /** Whether the initial text was displayed before. It then doesn't fade in. */
  wasDisplayed: boolean
}

/** Renders a text that is streaming. Finished blocks are neither parsed nor rendered again. */
export const StreamingMarkdown = memo(function StreamingMarkdown(props: StreamingMarkdownProps) {
  const { text, definitions, parts, wasDisplayed } = props
  const [parse] = useState(() => createStreamingMarkdownTreeParser(definitions))
  const [fadeInPlugin] = useState(() => createStreamArrivalPlugin(wasDisplayed ? text.length : 0))
  fadeInPlugin.begin()
  return <MarkdownBlocks blocks={parse(text)} parts={parts} plugin={fadeInPlugin} />
})
