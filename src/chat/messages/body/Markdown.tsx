import { memo, useState } from 'react'
import ReactMarkdown, { type Components } from 'react-markdown'
import remarkGfm from 'remark-gfm'
import { isSafeLinkHref } from '../../../lib/urls.ts'
import { createBlockCutter } from './blocks.ts'

const PLUGINS = [remarkGfm]

export const Markdown = memo(function Markdown({ text }: { text: string }) {
  return (
    <ReactMarkdown remarkPlugins={PLUGINS} components={COMPONENTS} urlTransform={keepSafe}>
      {text}
    </ReactMarkdown>
  )
})

/** Draws a text that grows: blocks that are finished are neither parsed nor drawn again. */
export function GrowingMarkdown({ text }: { text: string }) {
  const [cut] = useState(createBlockCutter)
  return cut(text).map((block, index) => <Markdown key={index} text={block} />)
}

const COMPONENTS: Components = {
  a: ({ href, title, children }) => (
    <a href={href} title={title} target="_blank" rel="noopener noreferrer">
      {children}
    </a>
  ),
  table: ({ children }) => (
    <div className="qv-md-table">
      <table>{children}</table>
    </div>
  ),
}

const keepSafe = (address: string) => (isSafeLinkHref(address) ? address : '')
