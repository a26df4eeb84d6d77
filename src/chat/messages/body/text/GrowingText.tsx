import { memo, useState } from 'react'
import { MarkdownBlocks, type MarkdownParts } from '../../../../kit/ui/markdown/MarkdownBlocks.tsx'
import { createStreamArrivalPlugin } from './streamArrivals.tsx'
import { createGrowingTree } from './trees.ts'

interface GrowingTextProps {
  text: string
  /** What has been defined above it. */
  definitions: string
  parts: MarkdownParts
  /** What is there at first has been seen before. */
  isKnown: boolean
}

/** Draws a text that grows: blocks that are finished are neither read nor drawn again. */
export const GrowingText = memo(function GrowingText(props: GrowingTextProps) {
  const { text, definitions, parts, isKnown } = props
  const [read] = useState(() => createGrowingTree(definitions))
  const [arrivals] = useState(() => createStreamArrivalPlugin(isKnown ? text.length : 0))
  arrivals.begin()
  return <MarkdownBlocks blocks={read(text)} parts={parts} plugin={arrivals} />
})
