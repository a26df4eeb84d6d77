import { parseMarkdown, type MarkdownNode } from '../../../../kit/ui/markdown/tree.ts'
import { createLruCache } from '../../../../lib/lruCache.ts'
import { createStreamingMarkdownParser } from './streamingMarkdownParser.ts'

type Blocks = readonly MarkdownNode[]

/**
 * Cache of parsed texts. Messages are mounted again when they are scrolled back into view, and
 * don't have to be parsed again then.
 */
const trees = createLruCache<Blocks>(100)

/**
 * The latest streaming texts with their parsers. An array, because a map from text to parser would
 * need a new key for each change.
 */
let streamingTrees: { text: string; finish: () => Blocks }[] = []
const MAX_STREAMING_TREES = 50

export function parseMarkdownWithCache(text: string): Blocks {
  const parseMarkdownOrReuseTree = () =>
    streamingTrees.find((tree) => tree.text === text)?.finish() ?? parseMarkdown(text)
  return trees.get(text) ?? trees.set(text, parseMarkdownOrReuseTree())
}

/**
 * Returns a parser for Markdown that is still streaming. Once the text is complete,
 * `parseMarkdownWithCache` reuses its result.
 */
export function createStreamingMarkdownTreeParser(
  earlierLinkDefinitions: string,
): (text: string) => Blocks {
  const read = createStreamingMarkdownParser(earlierLinkDefinitions)
  // `finish` is called when the text is complete. Unclosed Markdown, such as "**" without an end,
  // is then displayed as plain text.
  const tree = { text: '', finish: () => read(tree.text, (text) => text) }
  streamingTrees = [...streamingTrees.slice(1 - MAX_STREAMING_TREES), tree]
  return (text) => {
    tree.text = text
    return read(text)
  }
}
