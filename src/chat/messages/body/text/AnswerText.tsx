import { useId, useMemo } from 'react'
import { MarkdownBlocks, type MarkdownParts } from '../../../../kit/ui/markdown/MarkdownBlocks.tsx'
import { parseMarkdown } from '../../../../kit/ui/markdown/tree.ts'
import { MessageCodePre } from '../code/MessageCodeBlock.tsx'
import { MessageImage } from '../images/MessageImage.tsx'
import { emailFormExportId } from '../links/addresses.ts'
import { MessageLink } from '../links/MessageLink.tsx'
import { preprocessMessageMarkdown } from './preprocess.ts'
import { splitIntoTextAndCode } from './segments.ts'
import { parseMarkdownWithCache } from './trees.ts'

const PARTS: MarkdownParts = {
  Link: MessageLink,
  Image: MessageImage,
  Code: MessageCodePre,
  isBlock: (href) => emailFormExportId(href) !== null,
}

/** The text of a finished answer, or the part of it between two cards. */
export function AnswerText({ text }: { text: string }) {
  const markdown = useMemo(() => preprocessMessageMarkdown(text), [text])
  return HAS_DEFINITIONS.test(markdown) ? (
    <MarkdownWithDefinitions text={markdown} />
  ) : (
    <MarkdownWithCodeBlocks text={markdown} />
  )
}

/** Matches footnotes and link definitions. */
const HAS_DEFINITIONS = /^[ \t>*+-]*\[[^\]\n]+\]:/m

/**
 * Renders a text that contains footnotes or link definitions. It is parsed as a whole, because they
 * apply to the text before and after them.
 */
function MarkdownWithDefinitions({ text }: { text: string }) {
  const name = useId()
  const blocks = useMemo(() => parseMarkdown(text, { name }), [text, name])
  return <MarkdownBlocks blocks={blocks} parts={PARTS} />
}

/**
 * Splits the text in the same way as during streaming, so that the parsed segments can be reused.
 */
function MarkdownWithCodeBlocks({ text }: { text: string }) {
  const segments = useMemo(() => splitIntoTextAndCode(text), [text])
  return segments.map((segment) =>
    segment.type === 'text' ? (
      <MarkdownBlocks
        key={segment.id}
        blocks={parseMarkdownWithCache(segment.content)}
        parts={PARTS}
      />
    ) : (
      <MessageCodePre key={segment.id} code={segment.content} language={segment.language} />
    ),
  )
}
