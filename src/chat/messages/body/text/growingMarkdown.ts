import {
  readMarkdown,
  type MarkdownElement,
  type MarkdownNode,
} from '../../../../kit/ui/markdown/tree.ts'

import { closeSigns } from './closeSigns.ts'
import { definitionsIn } from './definitions.ts'

type Blocks = readonly MarkdownNode[]
type Close = typeof closeSigns

/** Where the part begins that is read again, and what holds it. */
interface Cut {
  at: number
  /** The elements that are open there, the outermost first, with their finished children. */
  open: readonly MarkdownElement[]
  /** Text that opens the same elements again for the parser. */
  prefix: string
}

/**
 * Reads a Markdown text that grows. The nodes are those of the whole text, but only its last two
 * blocks are read again: what lies before them is finished and keeps its identity. Items of a list,
 * rows of a table and what stands in a quotation are such blocks, too. `known` is what links may name
 * from the start. Signs that are still open at the end are `close`d, unless the text has all come.
 */
export function createGrowingMarkdown(known = ''): (text: string, close?: Close) => Blocks {
  let before = ''
  let cut = START
  /** What has been defined up to a place. */
  let passed = { at: 0, definitions: known }
  return (text, close = closeSigns) => {
    if (!text.startsWith(before)) {
      cut = START
      passed = { at: 0, definitions: known }
    }
    before = text
    if (cut.at > passed.at) {
      const definitions = passed.definitions + definitionsIn(text.slice(passed.at, cut.at))
      passed = { at: cut.at, definitions }
    }
    const root =
      readFrom(cut, close(text, cut.at), passed.definitions) ??
      readFrom(START, close(text), known) ??
      EMPTY
    cut = second(cutsFromEnd(root, { text, open: [], line: '' })) ?? START
    return root.children
  }
}

const EMPTY: MarkdownElement = { tag: 'root', attributes: {}, children: [], start: 0, end: 0 }
const START: Cut = { at: 0, open: [EMPTY], prefix: '' }

function readFrom(cut: Cut, text: string, definitions: string): MarkdownElement | null {
  const { at, open } = cut
  const ground = definitions + cut.prefix
  const offset = at - ground.length
  const children = readMarkdown(ground + text.slice(at), { offset, isUnfinished: true })
  return join(open, { ...EMPTY, children }, at)
}

/** Puts what was read into the elements that it continues; null when it continues others. */
function join(
  [outer, ...inner]: readonly MarkdownElement[],
  read: MarkdownNode | undefined,
  at: number,
): MarkdownElement | null {
  if (!outer || !read || !('tag' in read) || read.tag !== outer.tag) return null
  // What ends before the cut only belongs to the ground.
  const fresh = read.children.filter(({ end }) => end > at)
  if (inner.length > 0) {
    const continued = join(inner, fresh.shift(), at)
    if (!continued) return null
    fresh.unshift(continued)
  }
  return { ...outer, end: read.end, children: [...outer.children, ...fresh] }
}

interface CutContext {
  text: string
  open: readonly MarkdownElement[]
  /** Opens these elements when it is put before a block: "> - ". */
  line: string
  /** The head of the table around. */
  head?: string
}

/** All places where the text can be cut, the last one first. */
function* cutsFromEnd(holder: MarkdownElement, context: CutContext): Generator<Cut> {
  const { text, line, head = '' } = context
  for (let index = holder.children.length - 1; index >= 0; index--) {
    const child = holder.children[index]
    if (!child) return
    const open = [...context.open, { ...holder, children: holder.children.slice(0, index) }]
    const inside = 'tag' in child && contextInside(child, { ...context, open })
    if (inside) yield* cutsFromEnd(child, inside)
    // The first one begins where its holder does.
    if ((index > 0 || holder.tag === 'root') && readsAlike(child, text))
      yield { at: lineStart(text, child.start), open, prefix: (line && `${line}#\n`) + head }
  }
}

function contextInside(element: MarkdownElement, context: CutContext): CutContext | null {
  const { text, line } = context
  const start = lineStart(text, element.start)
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
 * Whether a block means the same at the start of a text as where it stands. Behind a paragraph the
 * parser takes "2." and a lone "-" for words, even inside of a new item.
 */
function readsAlike(block: MarkdownNode, text: string): boolean {
  const own = ('tag' in block && OPENERS[block.tag]) || /^/
  const line = text.slice(block.start, block.start + 40)
  return own.test(line) && !/^(?:<|>|(?:[-*+]|\d{1,9}[.)])(?:\s|$))/.test(line.replace(own, ''))
}

/** What a quotation or an item begins with, unless its content stands at an odd distance. */
const MARKER = /^(?:> ?|(?:[-*+]|\d{1,9}[.)]) {1,4}(?=\S))/

const OPENERS: Record<string, RegExp> = {
  li: MARKER,
  ul: /^[-*+] +(?=\S)/,
  ol: /^1[.)] +(?=\S)/,
  blockquote: /^> ?(?=\S)/,
}

const lineStart = (text: string, offset: number) => text.lastIndexOf('\n', offset - 1) + 1

function second<Value>(values: Iterator<Value>): Value | undefined {
  values.next()
  return values.next().value as Value | undefined
}
