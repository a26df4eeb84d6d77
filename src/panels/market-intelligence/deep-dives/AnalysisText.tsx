import { useMemo } from 'react'
import { MarkdownBlocks, type MarkdownParts } from '../../../kit/ui/markdown/MarkdownBlocks.tsx'
import { parseMarkdown } from '../../../kit/ui/markdown/tree.ts'
import { NewTabLink } from '../../../kit/ui/index.ts'
import { isWebAddress } from '../../../lib/urls.ts'

/**
 * How to render the Markdown of an analysis. It contains text from other websites, so leave out
 * images, and only allow links to web addresses.
 */
const PARTS: MarkdownParts = {
  Link: ({ href, children }) =>
    isWebAddress(href) ? <NewTabLink href={href}>{children}</NewTabLink> : children,
  Image: () => null,
  Code: ({ code }) => (
    <pre>
      <code translate="no">{code}</code>
    </pre>
  ),
}

export default function AnalysisText({ text }: { text: string }) {
  const blocks = useMemo(() => parseMarkdown(text), [text])
  return (
    <div className="qv-md">
      <MarkdownBlocks blocks={blocks} parts={PARTS} />
    </div>
  )
}
