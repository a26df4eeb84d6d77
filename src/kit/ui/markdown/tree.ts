import { fromMarkdown } from 'mdast-util-from-markdown'
import { gfmFromMarkdown } from 'mdast-util-gfm'
import { toHast, type Handler } from 'mdast-util-to-hast'
import { gfm } from 'micromark-extension-gfm'

/** What a Markdown text is made of. Offsets count in the text that was read. */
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
  /** Added to all offsets: the text is a part of a longer one. */
  offset?: number
  /** Keeps the addresses of footnotes apart where several texts share a page. */
  name?: string
  /** Shows references to footnotes as they are written: the notes may still be on their way. */
  isUnfinished?: boolean
}

/** Reads Markdown into a tree. Markup in it is text: none of it is ever interpreted. */
export function readMarkdown(text: string, options: ReadingOptions = {}): readonly MarkdownNode[] {
  const { offset = 0, name = '', isUnfinished = false } = options
  const place = { start: offset, end: offset + text.length }
  try {
    const source = fromMarkdown(text, {
      // One "~" means about: "7~11 days".
      extensions: [gfm({ singleTilde: false })],
      mdastExtensions: [gfmFromMarkdown()],
    })
    spreadLists(source)
    const tree: SourceNode = toHast(source, {
      // Markup stays among the nodes, as text.
      allowDangerousHtml: true,
      clobberPrefix: `${name}-`,
      handlers: isUnfinished ? { footnoteReference: asWritten } : {},
    })
    return tidy(tree.children, { ...place, offset, isFlow: true, depth: 0 })
  } catch {
    // Thousands of quotations inside of each other are too much for it.
    return [{ tag: 'p', attributes: {}, children: [{ ...place, text }], ...place }]
  }
}

/** A node as the library gives it. */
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

/** Whether items hold paragraphs would else depend on blank lines anywhere in the list. */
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
  /** Among blocks, where a bare text needs a paragraph. */
  isFlow: boolean
  /** How many elements are around it. */
  depth: number
}

/** What lies deeper is only text: the page can't draw thousands of elements inside of each other. */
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
    // The library puts line ends between blocks, which are not in the text.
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
