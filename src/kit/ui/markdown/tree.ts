import { fromMarkdown } from 'mdast-util-from-markdown'
import { gfmFromMarkdown } from 'mdast-util-gfm'
import { toHast, type Handler } from 'mdast-util-to-hast'
import { gfm } from 'micromark-extension-gfm'

/**
 * A part of a parsed Markdown text: an element or plain text. Its offsets refer to the original
 * text.
 */
export type MarkdownNode = MarkdownElement | MarkdownText

export interface MarkdownElement {
  tag: string
  attributes: Readonly<Record<string, unknown>>
  children: readonly MarkdownNode[]
  start: number
  end: number
}

export interface MarkdownText {
  text: string
  start: number
  end: number
}

export interface ParseOptions {
  /** Added to the offsets of all nodes, if the parsed text is a part of a longer one. */
  offset?: number
  /** Prefix that keeps the ids of footnotes unique if there are several texts on a page. */
  name?: string
  /**
   * Whether the text is still streaming. References to footnotes are then shown as text, because
   * the footnotes may still be missing.
   */
  isIncomplete?: boolean
}

/** Parses Markdown into a tree. HTML in it is treated as text, and never interpreted. */
export function parseMarkdown(text: string, options: ParseOptions = {}): readonly MarkdownNode[] {
  const { offset = 0, name = '', isIncomplete = false } = options
  const root = { start: offset, end: offset + text.length }
  try {
    const source = fromMarkdown(text, {
      // Only "~~" strikes text out, because a single "~" means "about": "7~11 days".
      extensions: [gfm({ singleTilde: false })],
      mdastExtensions: [gfmFromMarkdown()],
    })
    wrapListItemsInParagraphs(source)
    const tree: SourceNode = toHast(source, {
      // Keep HTML in the tree. It is treated as text later.
      allowDangerousHtml: true,
      clobberPrefix: `${name}-`,
      handlers: isIncomplete ? { footnoteReference: convertFootnoteReferenceToText } : {},
    })
    return convertToMarkdownNodes(tree.children, { ...root, offset, isFlow: true, depth: 0 })
  } catch {
    // The library fails if thousands of quotes are nested, so return the text without formatting.
    return [{ tag: 'p', attributes: {}, children: [{ ...root, text }], ...root }]
  }
}

/** A node of the Markdown library's tree. */
interface SourceNode {
  type: string
  tagName?: string
  value?: string
  spread?: boolean | null | undefined
  properties?: Record<string, unknown>
  children?: SourceNode[]
  position?:
    | { start: { offset?: number | undefined }; end: { offset?: number | undefined } }
    | undefined
}

/**
 * Wraps the content of every list item in a paragraph. Otherwise, whether there is one would depend
 * on blank lines anywhere in the list.
 */
function wrapListItemsInParagraphs(node: SourceNode): void {
  if (node.type === 'list') node.spread = true
  node.children?.forEach(wrapListItemsInParagraphs)
}

const convertFootnoteReferenceToText: Handler = (_state, { label, position }) => ({
  type: 'text',
  value: `[^${label}]`,
  position,
})

interface ParseContext {
  offset: number
  start: number
  end: number
  /** Whether the node's siblings are blocks. Plain text then needs a paragraph around it. */
  isFlow: boolean
  /** Number of elements that contain the node. */
  depth: number
}

/**
 * Maximum number of nested Markdown elements. Deeper elements are reduced to text, because the page
 * can't render thousands of levels.
 */
const MAX_DEPTH = 100

const FLOW = new Set(['blockquote', 'li', 'section'])

function convertToMarkdownNodes(
  nodes: readonly SourceNode[] = [],
  context: ParseContext,
): readonly MarkdownNode[] {
  return nodes.flatMap((node): MarkdownNode | [] => {
    const start = getOffsetInWholeText(node.position?.start.offset, context, context.start)
    const end = getOffsetInWholeText(node.position?.end.offset, context, context.end)
    if (node.tagName !== undefined && context.depth === MAX_DEPTH)
      return { text: getSourceText(node), start, end }
    if (node.tagName !== undefined) {
      const isFlow = FLOW.has(node.tagName)
      const inner = { offset: context.offset, start, end, isFlow, depth: context.depth + 1 }
      const children = convertToMarkdownNodes(node.children, inner)
      return { tag: node.tagName, attributes: node.properties ?? {}, children, start, end }
    }
    const { value = '', type, position } = node
    // Leave out the line breaks that the library adds between blocks, because they aren't in the
    // original text.
    if (!value || (!position && value.trim() === '')) return []
    const text = { text: value, start, end }
    const isBlock = type === 'raw' && context.isFlow
    return isBlock ? { tag: 'p', attributes: {}, children: [text], start, end } : text
  })
}

const getSourceText = ({ value = '', children = [] }: SourceNode): string =>
  value + children.map(getSourceText).join('')

const getOffsetInWholeText = (
  sourceOffset: number | undefined,
  { offset }: ParseContext,
  fallback: number,
) => (sourceOffset === undefined ? fallback : sourceOffset + offset)

export const getMarkdownPlainText = (node: MarkdownNode): string =>
  'tag' in node ? node.children.map(getMarkdownPlainText).join('') : node.text
