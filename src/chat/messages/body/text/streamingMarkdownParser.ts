import {
  parseMarkdown,
  type MarkdownElement,
  type MarkdownNode,
} from '../../../../kit/ui/markdown/tree.ts'

import { closeOpenMarkdown } from './closeOpenMarkdown.ts'
import { getMarkdownLinkDefinitions } from './definitions.ts'

type Blocks = readonly MarkdownNode[]
type Close = typeof closeOpenMarkdown

/**
 * A position at which a streaming text is cut, so that only the text after it has to be parsed
 * again. Also contains the elements that are open there.
 */
interface Cut {
  at: number
  /** The elements that are open at this position, outermost first, with their finished children. */
  open: readonly MarkdownElement[]
  /**
   * Markdown that is inserted before the remaining text, so that the parser starts inside the same
   * elements, such as a list item in a quote.
   */
  prefix: string
}

/**
 * Returns a function that parses a streaming Markdown text. The result is the same as for the whole
 * text, but only the last two blocks are parsed again. List items, table rows and parts of quotes
 * count as blocks, too.
 *
 * `earlierLinkDefinitions` contains link definitions from earlier text. `close` closes Markdown
 * that is still open.
 */
export function createStreamingMarkdownParser(
  earlierLinkDefinitions = '',
): (text: string, close?: Close) => Blocks {
  let previousText = ''
  let cut = START
  /** The link definitions in the text up to the position `at`. */
  let definitionsSoFar = { at: 0, definitions: earlierLinkDefinitions }
  return (text, close = closeOpenMarkdown) => {
    if (!text.startsWith(previousText)) {
      cut = START
      definitionsSoFar = { at: 0, definitions: earlierLinkDefinitions }
    }
    previousText = text
    if (cut.at > definitionsSoFar.at) {
      const definitions =
        definitionsSoFar.definitions +
        getMarkdownLinkDefinitions(text.slice(definitionsSoFar.at, cut.at))
      definitionsSoFar = { at: cut.at, definitions }
    }
    const root =
      parseMarkdownAfterPosition(cut, close(text, cut.at), definitionsSoFar.definitions) ??
      parseMarkdownAfterPosition(START, close(text), earlierLinkDefinitions) ??
      EMPTY
    cut = takeSecondValue(findCutsFromEnd(root, { text, open: [], line: '' })) ?? START
    return root.children
  }
}

const EMPTY: MarkdownElement = { tag: 'root', attributes: {}, children: [], start: 0, end: 0 }
const START: Cut = { at: 0, open: [EMPTY], prefix: '' }

function parseMarkdownAfterPosition(
  cutPosition: Cut,
  text: string,
  linkDefinitions: string,
): MarkdownElement | null {
  const { at, open } = cutPosition
  const parsedPrefix = linkDefinitions + cutPosition.prefix
  const offset = at - parsedPrefix.length
  const children = parseMarkdown(parsedPrefix + text.slice(at), { offset, isIncomplete: true })
  return appendParsedNodesToOpenElements(open, { ...EMPTY, children }, at)
}

/**
 * Only the end of a streaming text is parsed again. This function adds the new nodes to the
 * elements that were still open where that part begins. Returns null if the parser has found other
 * elements there.
 */
function appendParsedNodesToOpenElements(
  [outer, ...inner]: readonly MarkdownElement[],
  parsed: MarkdownNode | undefined,
  prefixEnd: number,
): MarkdownElement | null {
  if (!outer || !parsed || !('tag' in parsed) || parsed.tag !== outer.tag) return null
  // Ignore nodes that end before the cut. They come from the prefix, which was only put before the
  // text so that the parser knows the open elements and link definitions.
  const newChildren = parsed.children.filter(({ end }) => end > prefixEnd)
  if (inner.length > 0) {
    const continued = appendParsedNodesToOpenElements(inner, newChildren.shift(), prefixEnd)
    if (!continued) return null
    newChildren.unshift(continued)
  }
  return { ...outer, end: parsed.end, children: [...outer.children, ...newChildren] }
}

interface CutContext {
  text: string
  open: readonly MarkdownElement[]
  /**
   * Markdown that opens the elements in `open` when it's put before a block. For example, "> - "
   * opens a quote with a list.
   */
  line: string
  /**
   * Markdown of the surrounding table's header: the line with the column names and the "|---|" line
   * below it.
   */
  head?: string
}

/**
 * Yields all positions where the Markdown can be split so that the rest can be parsed separately,
 * the last one first.
 */
function* findCutsFromEnd(parent: MarkdownElement, context: CutContext): Generator<Cut> {
  const { text, line, head = '' } = context
  for (let index = parent.children.length - 1; index >= 0; index--) {
    const child = parent.children[index]
    if (!child) return
    const open = [...context.open, { ...parent, children: parent.children.slice(0, index) }]
    const inside = 'tag' in child && getInnerCutContext(child, { ...context, open })
    if (inside) yield* findCutsFromEnd(child, inside)
    // Skip the first child of an element, because it starts at the same position as the element
    // itself.
    if ((index > 0 || parent.tag === 'root') && canParseBlockSeparately(child, text))
      yield { at: getLineStart(text, child.start), open, prefix: (line && `${line}#\n`) + head }
  }
}

function getInnerCutContext(element: MarkdownElement, context: CutContext): CutContext | null {
  const { text, line } = context
  const start = getLineStart(text, element.start)
  const indent = text.slice(start, element.start)
  switch (element.tag) {
    case 'ul':
    case 'ol':
    case 'tbody':
      return context
    case 'table': {
      const rows = text.indexOf('\n', text.indexOf('\n', start) + 1) + 1
      return rows > 0 && /^[ >]*$/.test(indent)
        ? { ...context, head: text.slice(start, rows) }
        : null
    }
    case 'li':
    case 'blockquote': {
      const [marker] = MARKER.exec(text.slice(element.start, element.start + 20)) ?? []
      const isPlain = marker && !indent.includes('\t') && line.length <= indent.length
      return isPlain ? { ...context, line: line.padEnd(indent.length) + marker } : null
    }
    default:
      return null
  }
}

/**
 * Whether a block keeps its meaning when it's parsed without the text before it. For example, the
 * parser treats "2." or a single "-" after a paragraph as text, but at the start of a text as a
 * list.
 */
function canParseBlockSeparately(block: MarkdownNode, text: string): boolean {
  const blockMarkerPattern = ('tag' in block && OPENERS[block.tag]) || /^/
  const line = text.slice(block.start, block.start + 40)
  return (
    blockMarkerPattern.test(line) &&
    !/^(?:<|>|(?:[-*+]|\d{1,9}[.)])(?:\s|$))/.test(line.replace(blockMarkerPattern, ''))
  )
}

/** Matches the beginning of a quote or list item, unless its content has an unusual indentation. */
const MARKER = /^(?:> ?|(?:[-*+]|\d{1,9}[.)]) {1,4}(?=\S))/

const OPENERS: Record<string, RegExp> = {
  li: MARKER,
  ul: /^[-*+] +(?=\S)/,
  ol: /^1[.)] +(?=\S)/,
  blockquote: /^> ?(?=\S)/,
}

const getLineStart = (text: string, offset: number) => text.lastIndexOf('\n', offset - 1) + 1

function takeSecondValue<Value>(iterator: Iterator<Value>): Value | undefined {
  iterator.next()
  return iterator.next().value as Value | undefined
}
