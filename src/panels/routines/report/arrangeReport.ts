import type { IconName } from '../../../kit/icons/index.ts'
import {
  plainText,
  type MarkdownElement,
  type MarkdownNode,
  type MarkdownText,
} from '../../../kit/ui/markdown/tree.ts'
import { RESEARCH_COVERAGE_MARKER, SOURCES_TITLE } from './reportText.ts'

/** Stands in the tree where a heading began with an emoji. */
export interface ReportIcon extends MarkdownText {
  icon: IconName
}

export interface ArrangedReport {
  blocks: readonly MarkdownNode[]
  /** The closing section on sources, which folds away. */
  sources: readonly MarkdownNode[] | null
}

/** Gives a report the icons, line breaks and closing section that its conventions ask for. */
export function arrangeReport(blocks: readonly MarkdownNode[]): ArrangedReport {
  const end = blocks.findIndex((block) => plainText(block).trim() === RESEARCH_COVERAGE_MARKER)
  if (end < 0) return { blocks: arrangeAll(blocks), sources: null }
  const [first, ...rest] = blocks.slice(end + 1)
  const hasTitle = first && isHeading(first) && plainText(first).trim() === SOURCES_TITLE
  return {
    blocks: arrangeAll(blocks.slice(0, end)),
    sources: arrangeAll(hasTitle || !first ? rest : [first, ...rest]),
  }
}

const arrangeAll = (nodes: readonly MarkdownNode[], isInCell = false): MarkdownNode[] =>
  nodes.flatMap((node) => arrange(node, isInCell))

const isHeading = (node: MarkdownNode): node is MarkdownElement =>
  'tag' in node && /^h[1-6]$/.test(node.tag)

/** Markup is mere text: remarks in it are for programs, and cells need a few signs. */
function arrange(node: MarkdownNode, isInCell: boolean): MarkdownNode | [] {
  if ('tag' in node) {
    if (node.tag === 'pre' || node.tag === 'code') return node
    const inCell = isInCell || node.tag === 'td' || node.tag === 'th'
    return withIcon({ ...node, children: arrangeAll(node.children, inCell) })
  }
  if (/^<!--[\s\S]*-->$/.test(node.text.trim())) return []
  if (isInCell && /^<\/?small>$/.test(node.text)) return []
  if (isInCell && /^<br\s?\/?>$/.test(node.text))
    return { tag: 'br', attributes: {}, children: [], start: node.start, end: node.end }
  return node
}

/** A heading, or a paragraph that is nothing but a bold line, shows its first emoji as an icon. */
function withIcon(node: MarkdownElement): MarkdownElement {
  const [first, ...rest] = node.children
  const isBoldLine = node.tag === 'p' && rest.length === 0 && isStrong(first)
  if (!first || !(isHeading(node) || isBoldLine)) return node
  if (isStrong(first)) return { ...node, children: [iconFirst(first), ...rest] }
  return iconFirst(node)
}

const isStrong = (node: MarkdownNode | undefined): node is MarkdownElement =>
  node !== undefined && 'tag' in node && node.tag === 'strong'

const FIRST_EMOJI =
  /^\s*(\p{Extended_Pictographic}(?:\ufe0f|\p{Emoji_Modifier}|\u200d\p{Extended_Pictographic})*)\s*/u

function iconFirst(node: MarkdownElement): MarkdownElement {
  const [first, ...rest] = node.children
  const [found, emoji = ''] = first && 'text' in first ? (FIRST_EMOJI.exec(first.text) ?? []) : []
  if (!first || !('text' in first) || found === undefined) return node
  const icon = ICONS[emoji.replaceAll(/\ufe0f|\p{Emoji_Modifier}/gu, '')] ?? 'file'
  const sign: ReportIcon = { text: '', icon, start: first.start, end: first.start }
  return { ...node, children: [sign, { ...first, text: first.text.slice(found.length) }, ...rest] }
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
