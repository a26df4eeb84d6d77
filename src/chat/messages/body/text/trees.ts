import { readMarkdown, type MarkdownNode } from '../../../../kit/ui/markdown/tree.ts'
import { createLruCache } from '../../../../lib/lruCache.ts'
import { createGrowingMarkdown } from './growingMarkdown.ts'

type Blocks = readonly MarkdownNode[]

/** An answer is drawn anew when it is scrolled back into view. */
const trees = createLruCache<Blocks>(100)

/** The last texts that have grown, with what has read them. A map would go through each of their lengths. */
let grown: { text: string; finish: () => Blocks }[] = []
const KEPT = 50

export function treeOf(text: string): Blocks {
  const finish = () => grown.find((tree) => tree.text === text)?.finish() ?? readMarkdown(text)
  return trees.get(text) ?? trees.set(text, finish())
}

/** Reads a text that grows. Once it is finished, `treeOf` knows it. */
export function createGrowingTree(known: string): (text: string) => Blocks {
  const read = createGrowingMarkdown(known)
  // By then, a sign that nothing has closed is only a sign.
  const tree = { text: '', finish: () => read(tree.text, (text) => text) }
  grown = [...grown.slice(1 - KEPT), tree]
  return (text) => {
    tree.text = text
    return read(text)
  }
}
