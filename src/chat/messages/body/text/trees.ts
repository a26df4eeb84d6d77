import { readMarkdown, type MarkdownNode } from '../../../../kit/ui/markdown/tree.ts'
import { createLruCache } from '../../../../lib/lruCache.ts'
import { createGrowingMarkdown } from './growingMarkdown.ts'

type Blocks = readonly MarkdownNode[]

/** An answer is drawn anew when it is scrolled back into view. */
const trees = createLruCache<Blocks>(100)

/** The last texts that have grown, with what was read of them. A map would go through each of their lengths. */
let grown: { text: string; blocks: Blocks }[] = []
const KEPT = 50

export function treeOf(text: string): Blocks {
  const known = trees.get(text) ?? grown.find((tree) => tree.text === text)?.blocks
  return known ?? trees.set(text, readMarkdown(text))
}

/** Reads a text that grows. Once it is finished, `treeOf` knows it. */
export function createGrowingTree(known: string): (text: string) => Blocks {
  const read = createGrowingMarkdown(known)
  const tree = { text: '', blocks: read('') }
  grown = [...grown.slice(1 - KEPT), tree]
  return (text) => {
    tree.text = text
    tree.blocks = read(text)
    return tree.blocks
  }
}
