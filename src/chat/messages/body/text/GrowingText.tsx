import { memo, useState } from 'react'
import { MarkdownBlocks, type MarkdownParts } from '../../../../kit/ui/markdown/MarkdownBlocks.tsx'
import { createStreamArrivalPlugin } from './streamArrivals.tsx'
import { createGrowingTree } from './trees.ts'

interface GrowingTextProps {
  text: string
  parts: MarkdownParts
  /** What is there at first has been seen before. */
  isKnown: boolean
}

/** Draws a text that grows: blocks that are finished are neither read nor drawn again. */
export const GrowingText = memo(function GrowingText({ text, parts, isKnown }: GrowingTextProps) {
  const [read] = useState(createGrowingTree)
  const [arrivals] = useState(() => createStreamArrivalPlugin(isKnown ? text.length : 0))
  arrivals.begin()
  return <MarkdownBlocks blocks={read(text)} parts={parts} plugin={arrivals} />
})
