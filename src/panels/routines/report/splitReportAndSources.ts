import type { IconName } from '../../../kit/icons/index.ts'
import {
  getMarkdownPlainText,
  type MarkdownElement,
  type MarkdownNode,
  type MarkdownText,
} from '../../../kit/ui/markdown/tree.ts'
import { RESEARCH_COVERAGE_MARKER, SOURCES_TITLE } from './reportText.ts'

/** Icon in the Markdown tree that replaces the emoji at the start of a heading. */
export interface ReportIcon extends MarkdownText {
  icon: IconName
}

export interface ArrangedReport {
  blocks: readonly MarkdownNode[]
  /**
   * The report's last section, which lists its sources and is collapsible. Null if the report has
   * none.
   */
  sources: readonly MarkdownNode[] | null
}

/**
 * Prepares a parsed report for display: replaces emojis in headings by icons and `<br>` in table
 * cells by line breaks, and separates the last section, which lists the sources.
 */
export function splitReportAndSources(blocks: readonly MarkdownNode[]): ArrangedReport {
  const end = blocks.findIndex(
    (block) => getMarkdownPlainText(block).trim() === RESEARCH_COVERAGE_MARKER,
  )
  if (end < 0) return { blocks: cleanMarkdownNodes(blocks), sources: null }
  const [first, ...rest] = blocks.slice(end + 1)
  const hasTitle = first && isHeading(first) && getMarkdownPlainText(first).trim() === SOURCES_TITLE
  return {
    blocks: cleanMarkdownNodes(blocks.slice(0, end)),
    sources: cleanMarkdownNodes(hasTitle || !first ? rest : [first, ...rest]),
  }
}

const cleanMarkdownNodes = (
  nodes: readonly MarkdownNode[],
  isInTableCell = false,
): MarkdownNode[] => nodes.flatMap((node) => cleanMarkdownNode(node, isInTableCell))

const isHeading = (node: MarkdownNode): node is MarkdownElement =>
  'tag' in node && /^h[1-6]$/.test(node.tag)

/**
 * Prepares a Markdown node for display. HTML in a report stays visible as text, but comments are
 * removed. In table cells, `<small>` is removed, too, and `<br>` becomes a line break.
 */
function cleanMarkdownNode(node: MarkdownNode, isInTableCell: boolean): MarkdownNode | [] {
  if ('tag' in node) {
    if (node.tag === 'pre' || node.tag === 'code') return node
    const inCell = isInTableCell || node.tag === 'td' || node.tag === 'th'
    return replaceHeadingEmojiWithIcon({
      ...node,
      children: cleanMarkdownNodes(node.children, inCell),
    })
  }
  if (/^<!--[\s\S]*-->$/.test(node.text.trim())) return []
  if (isInTableCell && /^<\/?small>$/.test(node.text)) return []
  if (isInTableCell && /^<br\s?\/?>$/.test(node.text))
    return { tag: 'br', attributes: {}, children: [], start: node.start, end: node.end }
  return node
}

/**
 * Replaces the emoji at the start of a heading, or of a paragraph that is a single bold line, by an
 * icon.
 */
function replaceHeadingEmojiWithIcon(node: MarkdownElement): MarkdownElement {
  const [first, ...rest] = node.children
  const isBoldLine = node.tag === 'p' && rest.length === 0 && isBoldElement(first)
  if (!first || !(isHeading(node) || isBoldLine)) return node
  if (isBoldElement(first))
    return { ...node, children: [replaceFirstEmojiWithIcon(first), ...rest] }
  return replaceFirstEmojiWithIcon(node)
}

const isBoldElement = (node: MarkdownNode | undefined): node is MarkdownElement =>
  node !== undefined && 'tag' in node && node.tag === 'strong'

const FIRST_EMOJI =
  /^\s*(\p{Extended_Pictographic}(?:\ufe0f|\p{Emoji_Modifier}|\u200d\p{Extended_Pictographic})*)\s*/u

function replaceFirstEmojiWithIcon(node: MarkdownElement): MarkdownElement {
  const [first, ...rest] = node.children
  const [found, emoji = ''] = first && 'text' in first ? (FIRST_EMOJI.exec(first.text) ?? []) : []
  if (!first || !('text' in first) || found === undefined) return node
  const icon = ICONS[emoji.replaceAll(/\ufe0f|\p{Emoji_Modifier}/gu, '')] ?? 'file'
  const iconNode: ReportIcon = { text: '', icon, start: first.start, end: first.start }
  return {
    ...node,
    children: [iconNode, { ...first, text: first.text.slice(found.length) }, ...rest],
  }
}

const ICONS: Record<string, IconName | undefined> = {
  '📋': 'clipboard',
  '📰': 'file',
  '📄': 'file',
  '📊': 'chart',
  '📅': 'calendar',
  '🔍': 'search',
  '🔎': 'search',
  '⚠': 'warning',
  '✅': 'check',
  '❌': 'close',
  '🎯': 'target',
  '💡': 'bulb',
  '🌐': 'globe',
  '🏛': 'building',
  '📌': 'pin',
  '🔗': 'link',
}
