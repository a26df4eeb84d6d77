import { readMarkdown, type MarkdownNode } from '../../../../kit/ui/markdown/tree.ts'
import { createLruCache } from '../../../../lib/lruCache.ts'
import { createGrowingMarkdown } from './growingMarkdown.ts'

type Blocks = readonly MarkdownNode[]

/** Messages are mounted again when they are scrolled back into view, so cache their parsed text. */
const trees = createLruCache<Blocks>(100)

/**
 * The latest streaming texts with their parsers. In a map, they would need a new key for each
 * change.
 */
let grown: { text: string; finish: () => Blocks }[] = []
const KEPT = 50

export function treeOf(text: string): Blocks {
  const finish = () => grown.find((tree) => tree.text === text)?.finish() ?? readMarkdown(text)
  return trees.get(text) ?? trees.set(text, finish())
}

/** Parses a streaming text. When it's finished, `treeOf` can reuse the result. */
export function createGrowingTree(known: string): (text: string) => Blocks {
  const read = createGrowingMarkdown(known)
  // The text is complete, so Markdown that is still open is displayed as text.
  const tree = { text: '', finish: () => read(tree.text, (text) => text) }
  grown = [...grown.slice(1 - KEPT), tree]
  return (text) => {
    tree.text = text
    return read(text)
  }
}
