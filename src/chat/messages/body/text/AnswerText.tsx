import { useId, useMemo } from 'react'
import { MarkdownBlocks, type MarkdownParts } from '../../../../kit/ui/markdown/MarkdownBlocks.tsx'
import { readMarkdown } from '../../../../kit/ui/markdown/tree.ts'
import { MessageCodePre } from '../code/MessageCodeBlock.tsx'
import { MessageImage } from '../images/MessageImage.tsx'
import { emailFormExportId } from '../links/addresses.ts'
import { MessageLink } from '../links/MessageLink.tsx'
import { preprocessMessageMarkdown } from './preprocess.ts'

const PARTS: MarkdownParts = {
  Link: MessageLink,
  Image: MessageImage,
  Code: MessageCodePre,
  isBlock: (href) => emailFormExportId(href) !== null,
}

/** The text of a finished answer, or a part of it between two cards. */
export function AnswerText({ text }: { text: string }) {
  const name = useId()
  const blocks = useMemo(
    () => readMarkdown(preprocessMessageMarkdown(text), { name }),
    [text, name],
  )
  return <MarkdownBlocks blocks={blocks} parts={PARTS} />
}
