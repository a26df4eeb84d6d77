import { useId, useMemo } from 'react'
import { MarkdownBlocks, type MarkdownParts } from '../../../../kit/ui/markdown/MarkdownBlocks.tsx'
import { readMarkdown } from '../../../../kit/ui/markdown/tree.ts'
import { MessageCodePre } from '../code/MessageCodeBlock.tsx'
import { MessageImage } from '../images/MessageImage.tsx'
import { emailFormExportId } from '../links/addresses.ts'
import { MessageLink } from '../links/MessageLink.tsx'
import { preprocessMessageMarkdown } from './preprocess.ts'
import { splitSegments } from './segments.ts'
import { treeOf } from './trees.ts'

const PARTS: MarkdownParts = {
  Link: MessageLink,
  Image: MessageImage,
  Code: MessageCodePre,
  isBlock: (href) => emailFormExportId(href) !== null,
}

/** The text of a finished answer, or the part of it between two cards. */
export function AnswerText({ text }: { text: string }) {
  const clean = useMemo(() => preprocessMessageMarkdown(text), [text])
  return HAS_DEFINITIONS.test(clean) ? <Whole text={clean} /> : <Segments text={clean} />
}

/** Footnotes and link definitions. */
const HAS_DEFINITIONS = /^[ \t>*+-]*\[[^\]\n]+\]:/m

/** Parses the text as a whole, because definitions apply to text before and after them. */
function Whole({ text }: { text: string }) {
  const name = useId()
  const blocks = useMemo(() => readMarkdown(text, { name }), [text, name])
  return <MarkdownBlocks blocks={blocks} parts={PARTS} />
}

/**
 * Splits the text in the same way as during streaming, so that the parsed segments can be reused.
 */
function Segments({ text }: { text: string }) {
  const segments = useMemo(() => splitSegments(text), [text])
  return segments.map((segment) =>
    segment.type === 'text' ? (
      <MarkdownBlocks key={segment.id} blocks={treeOf(segment.content)} parts={PARTS} />
    ) : (
      <MessageCodePre key={segment.id} code={segment.content} language={segment.language} />
    ),
  )
}
