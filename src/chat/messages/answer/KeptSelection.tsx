import { Component, type ReactNode } from 'react'

/** Where a selection begins or ends. */
type End = readonly [node: Node, offset: number]

/** The same in the words of an answer, which outlive their nodes. */
interface Place {
  bubble: Element
  block: number
  /** What the block says up to there. */
  before: string
  isStartOfNode: boolean
}

interface KeptSelectionProps {
  children: ReactNode
}

/**
 * What somebody has selected of an answer stays selected when other nodes take the place of its words:
 * those of its last lines while it grows, and all at its end.
 */
export class KeptSelection extends Component<KeptSelectionProps> {
  override getSnapshotBeforeUpdate(): (() => void) | null {
    if (document.getSelection()?.isCollapsed !== false) return null
    const ends = selectedEnds()
    const places = ends.map(placeOf)
    if (!places.some(Boolean)) return null
    return () => {
      const now = selectedEnds()
      if (now.every(([node, offset], end) => node === ends[end]?.[0] && offset === ends[end][1]))
        return
      const [from, to] = now.map((end, index) => (places[index] ? findPlace(places[index]) : end))
      if (from && to) document.getSelection()?.setBaseAndExtent(...from, ...to)
    }
  }

  override componentDidUpdate(
    _before: unknown,
    _state: unknown,
    selectAgain?: (() => void) | null,
  ) {
    selectAgain?.()
  }

  override render() {
    return this.props.children
  }
}

function selectedEnds(): End[] {
  const selection = document.getSelection()
  if (!selection?.anchorNode || !selection.focusNode) return []
  const { anchorNode, anchorOffset, focusNode, focusOffset } = selection
  return [
    [anchorNode, anchorOffset],
    [focusNode, focusOffset],
  ]
}

function placeOf([node, offset]: End): Place | null {
  const element = node instanceof Element ? node : node.parentElement
  const bubble = element?.closest('[data-qv-chat-role="assistant"]')
  const blocks = bubble ? blocksIn(bubble) : []
  const block = blocks.findIndex((each) => each.contains(node))
  if (!bubble || !blocks[block]) return null
  const range = document.createRange()
  range.setStart(blocks[block], 0)
  range.setEnd(node, offset)
  return { bubble, block, before: String(range), isStartOfNode: offset === 0 }
}

const blocksIn = (bubble: Element) => [...(bubble.querySelector('.qv-md')?.children ?? [])]

function findPlace({ bubble, block, before, isStartOfNode }: Place): End | null {
  const element = blocksIn(bubble)[block]
  if (!element?.textContent.startsWith(before)) return null
  const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT)
  let offset = before.length
  for (let text = texts.nextNode(); text; text = texts.nextNode()) {
    const { length } = text as Text
    if (offset < length || (offset === length && !isStartOfNode)) return [text, offset]
    offset -= length
  }
  return [element, 0]
}
