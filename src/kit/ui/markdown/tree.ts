import { fromMarkdown } from 'mdast-util-from-markdown'
import { gfmFromMarkdown } from 'mdast-util-gfm'
import { toHast, type Handler } from 'mdast-util-to-hast'
import { gfm } from 'micromark-extension-gfm'

/** The nodes of a Markdown text. Offsets refer to the original text. */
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

export interface ReadingOptions {
  /** Added to all offsets, if the text is a part of a longer one. */
  offset?: number
  /** Keeps the ids of footnotes unique if there are several texts on a page. */
  name?: string
  /** Shows references to footnotes as text, because the footnotes may still be missing. */
  isUnfinished?: boolean
}

/** Parses Markdown into a tree. HTML in it is treated as text, and never interpreted. */
export function readMarkdown(text: string, options: ReadingOptions = {}): readonly MarkdownNode[] {
  const { offset = 0, name = '', isUnfinished = false } = options
  const place = { start: offset, end: offset + text.length }
  try {
    const source = fromMarkdown(text, {
      // A single "~" means "about": "7~11 days".
      extensions: [gfm({ singleTilde: false })],
      mdastExtensions: [gfmFromMarkdown()],
    })
    spreadLists(source)
    const tree: SourceNode = toHast(source, {
      // Keeps HTML in the tree, as text.
      allowDangerousHtml: true,
      clobberPrefix: `${name}-`,
      handlers: isUnfinished ? { footnoteReference: asWritten } : {},
    })
    return tidy(tree.children, { ...place, offset, isFlow: true, depth: 0 })
  } catch {
    // The library can't handle thousands of nested quotes.
    return [{ tag: 'p', attributes: {}, children: [{ ...place, text }], ...place }]
  }
}

/** A node as the library provides it. */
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
 * Otherwise, a blank line anywhere in the list would decide whether its items contain paragraphs.
 */
function spreadLists(node: SourceNode): void {
  if (node.type === 'list') node.spread = true
  node.children?.forEach(spreadLists)
}

const asWritten: Handler = (_state, { label, position }) => ({
  type: 'text',
  value: `[^${label}]`,
  position,
})

interface Place {
  offset: number
  start: number
  end: number
  /** Whether the node is among blocks, where plain text needs a paragraph. */
  isFlow: boolean
  /** Number of elements around the node. */
  depth: number
}

/**
 * Deeper elements are reduced to text, because the page can't render thousands of nested elements.
 */
const DEEPEST = 100

const FLOW = new Set(['blockquote', 'li', 'section'])

function tidy(nodes: readonly SourceNode[] = [], place: Place): readonly MarkdownNode[] {
  return nodes.flatMap((node): MarkdownNode | [] => {
    const start = at(node.position?.start.offset, place, place.start)
    const end = at(node.position?.end.offset, place, place.end)
    if (node.tagName !== undefined && place.depth === DEEPEST)
      return { text: textIn(node), start, end }
    if (node.tagName !== undefined) {
      const isFlow = FLOW.has(node.tagName)
      const inner = { offset: place.offset, start, end, isFlow, depth: place.depth + 1 }
      const children = tidy(node.children, inner)
      return { tag: node.tagName, attributes: node.properties ?? {}, children, start, end }
    }
    const { value = '', type, position } = node
    // The library adds line breaks between blocks, which aren't in the original text.
    if (!value || (!position && value.trim() === '')) return []
    const text = { text: value, start, end }
    const isBlock = type === 'raw' && place.isFlow
    return isBlock ? { tag: 'p', attributes: {}, children: [text], start, end } : text
  })
}

const textIn = ({ value = '', children = [] }: SourceNode): string =>
  value + children.map(textIn).join('')

const at = (found: number | undefined, { offset }: Place, otherwise: number) =>
  found === undefined ? otherwise : found + offset

export const plainText = (node: MarkdownNode): string =>
  'tag' in node ? node.children.map(plainText).join('') : node.text
