import { isLinkAllowedInText, shellAssetUrl } from '../../../lib/urls.ts'
import { escapeHtml } from '../code/highlighter.ts'
import {
  getMarkdownPlainText,
  parseMarkdown,
  type MarkdownElement,
  type MarkdownNode,
} from './tree.ts'

/**
 * Converts Markdown to HTML that can be pasted into emails and documents: bold text, lists and
 * tables, with full URLs. Pictures are replaced by their descriptions, because other people can't
 * load them.
 */
export const markdownToHtml = (text: string): string => nodesToHtml(parseMarkdown(text))

const nodesToHtml = (nodes: readonly MarkdownNode[]): string => nodes.map(nodeToHtml).join('')

function nodeToHtml(node: MarkdownNode): string {
  if (!('tag' in node)) return escapeHtml(node.text)
  const converter = CONVERTERS[node.tag]
  if (converter) return converter(node)
  return PLAIN_TAGS.has(node.tag) ? wrapChildrenInTag(node.tag, node) : nodesToHtml(node.children)
}

const wrapChildrenInTag = (tag: string, { children }: MarkdownElement, attributes = '') =>
  `<${tag}${attributes}>${nodesToHtml(children)}</${tag}>`

const PLAIN_TAGS = new Set(
  'h1 h2 h3 h4 h5 h6 p ul strong em del sup blockquote code thead tbody tr'.split(' '),
)

const CONVERTERS: Record<string, (element: MarkdownElement) => string> = {
  a(element) {
    const { href, dataFootnoteBackref } = element.attributes
    if (dataFootnoteBackref !== undefined) return ''
    const address = getEscapedLinkUrl(href)
    return address
      ? wrapChildrenInTag('a', element, ` href="${address}"`)
      : nodesToHtml(element.children)
  },
  br: () => '<br>',
  hr: () => '<hr>',
  // Leave out images whose address begins with "#". They are the app's own icons, such as
  // "#qv-icon-mail".
  img: ({ attributes: { alt, src } }) =>
    toTextOrEmpty(src).startsWith('#') ? '' : escapeHtml(toTextOrEmpty(alt)),
  input: ({ attributes: { checked } }) => (checked ? '☑ ' : '☐ '),
  li(element) {
    // If a list item has only one paragraph, leave out its `<p>` tag, which would add a blank line
    // after the item.
    const [first, ...rest] = element.children
    const isShort = first && 'tag' in first && first.tag === 'p' && !rest.some(isParagraph)
    return isShort
      ? `<li>${nodesToHtml(first.children)}${nodesToHtml(rest)}</li>`
      : wrapChildrenInTag('li', element)
  },
  ol: (element) => wrapChildrenInTag('ol', element, getListStartAttribute(element)),
  pre: (element) => `<pre>${escapeHtml(getMarkdownPlainText(element).trimEnd())}</pre>`,
  // Add borders to tables, because it would be unclear otherwise where a cell ends.
  table: (element) =>
    wrapChildrenInTag(
      'table',
      element,
      ' border="1" cellpadding="6" style="border-collapse: collapse"',
    ),
  th: (element) => wrapChildrenInTag('th', element, getAlignAttribute(element, 'left')),
  td: (element) => wrapChildrenInTag('td', element, getAlignAttribute(element)),
  // Leave out the heading above the footnotes. It was added by the Markdown library, and isn't in
  // the original text.
  h2: (element) => (element.attributes['id'] ? '' : wrapChildrenInTag('h2', element)),
}

const toTextOrEmpty = (value: unknown) => (typeof value === 'string' ? value : '')

const isParagraph = (node: MarkdownNode) => 'tag' in node && node.tag === 'p'

/**
 * Returns the full URL of a link, escaped for HTML. Returns an empty text if the link isn't allowed
 * or leads to another place on the same page.
 */
function getEscapedLinkUrl(href: unknown): string {
  if (!isLinkAllowedInText(href) || href.startsWith('#')) return ''
  const { href: address } = new URL(shellAssetUrl(href), globalThis.location?.href)
  return escapeHtml(address).replaceAll('"', '&quot;')
}

const getListStartAttribute = ({ attributes: { start } }: MarkdownElement) =>
  typeof start === 'number' ? ` start="${start}"` : ''

function getAlignAttribute({ attributes: { align } }: MarkdownElement, defaultSide?: string) {
  const side = align === 'right' || align === 'center' ? align : defaultSide
  return side ? ` align="${side}"` : ''
}
