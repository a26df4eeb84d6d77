import { memo, useState } from 'react'
import ReactMarkdown from 'react-markdown'
import remarkGfm from 'remark-gfm'
import { safeAddress, textPieces } from '../../../kit/ui/markdown/pieces.tsx'
import { createBlockCutter } from './blocks.ts'

const PLUGINS = [remarkGfm]

export const Markdown = memo(function Markdown({ text }: { text: string }) {
  return (
    <ReactMarkdown remarkPlugins={PLUGINS} components={textPieces} urlTransform={safeAddress}>
      {text}
    </ReactMarkdown>
  )
})

/** Draws a text that grows: blocks that are finished are neither parsed nor drawn again. */
export function GrowingMarkdown({ text }: { text: string }) {
  const [cut] = useState(createBlockCutter)
  return cut(text).map((block, index) => <Markdown key={index} text={block} />)
}
