import { memo, useState } from 'react'
import { MarkdownBlocks, type MarkdownParts } from '../../../../kit/ui/markdown/MarkdownBlocks.tsx'
import { createStreamArrivalPlugin } from './streamArrivals.tsx'
import { createGrowingTree } from './trees.ts'

interface GrowingTextProps {
  text: string
  /** Link definitions from earlier parts of the answer. */
  definitions: string
  parts: MarkdownParts
  /** The initial text was displayed before, so it doesn't fade in. */
  isKnown: boolean
}

/** Renders a text that is streaming. Finished blocks are neither parsed nor rendered again. */
export const GrowingText = memo(function GrowingText(props: GrowingTextProps) {
  const { text, definitions, parts, isKnown } = props
  const [read] = useState(() => createGrowingTree(definitions))
  const [arrivals] = useState(() => createStreamArrivalPlugin(isKnown ? text.length : 0))
  arrivals.begin()
  return <MarkdownBlocks blocks={read(text)} parts={parts} plugin={arrivals} />
})
