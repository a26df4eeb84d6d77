import { Component, type ReactNode } from 'react'

/** The start or end of a selection. */
type SelectionEnd = readonly [node: Node, offset: number]

/** The start or end of a selection, described by text, because the DOM nodes may be replaced. */
interface TextPosition {
  bubble: Element
  block: number
  /** The block's text from its beginning up to this position. */
  before: string
  isStartOfNode: boolean
}

interface PreserveSelectionProps {
  children: ReactNode
}

/**
 * Preserves the user's selection in an answer when its DOM nodes are replaced. While the answer is
 * streaming, that happens to its last lines, and at the end to all of it.
 */
export class PreserveSelection extends Component<PreserveSelectionProps> {
  override getSnapshotBeforeUpdate(): (() => void) | null {
    if (document.getSelection()?.isCollapsed !== false) return null
    const ends = getSelectionEnds()
    const positions = ends.map(getTextPosition)
    if (!positions.some(Boolean)) return null
    return () => {
      const currentEnds = getSelectionEnds()
      if (
        currentEnds.every(
          ([node, offset], end) => node === ends[end]?.[0] && offset === ends[end][1],
        )
      )
        return
      const [from, to] = currentEnds.map((end, index) =>
        positions[index] ? findSelectionEnd(positions[index]) : end,
      )
      if (from && to) document.getSelection()?.setBaseAndExtent(...from, ...to)
    }
  }

  override componentDidUpdate(
    _before: unknown,
    _state: unknown,
    restoreSelection?: (() => void) | null,
  ) {
    restoreSelection?.()
  }

  override render() {
    return this.props.children
  }
}

function getSelectionEnds(): SelectionEnd[] {
  const selection = document.getSelection()
  if (!selection?.anchorNode || !selection.focusNode) return []
  const { anchorNode, anchorOffset, focusNode, focusOffset } = selection
  return [
    [anchorNode, anchorOffset],
    [focusNode, focusOffset],
  ]
}

/**
 * Reuse a single range for measuring, because browsers update every existing range on each DOM
 * change, which is slow.
 */
let range: Range | undefined

function getTextPosition([node, offset]: SelectionEnd): TextPosition | null {
  const element = node instanceof Element ? node : node.parentElement
  const block = element?.closest('.qv-md > *')
  const bubble = block?.closest('[data-qv-chat-role="assistant"]')
  if (!block || !bubble) return null
  range ??= document.createRange()
  range.setStart(block, 0)
  range.setEnd(node, offset)
  const index = Array.prototype.indexOf.call(block.parentElement?.children, block)
  return { bubble, block: index, before: String(range), isStartOfNode: offset === 0 }
}

function findSelectionEnd({
  bubble,
  block,
  before,
  isStartOfNode,
}: TextPosition): SelectionEnd | null {
  const element = bubble.querySelector('.qv-md')?.children[block]
  if (!element?.textContent.startsWith(before)) return null
  const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT)
  let end: SelectionEnd = [element, 0]
  let offset = before.length
  for (let text = texts.nextNode(); text; text = texts.nextNode()) {
    const { length } = text as Text
    end = [text, Math.min(offset, length)]
    if (offset < length || (offset === length && !isStartOfNode)) break
    offset -= length
  }
  return end
}
