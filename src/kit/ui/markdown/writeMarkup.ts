import { isTextLink, shellAssetUrl } from '../../../lib/urls.ts'
import { escapeMarkup } from '../code/highlighter.ts'
import { plainText, readMarkdown, type MarkdownElement, type MarkdownNode } from './tree.ts'

/**
 * Converts Markdown to HTML that emails and documents accept when it is pasted: bold text, lists
 * and tables, with full URLs. Pictures are replaced by their descriptions, because nobody else can
 * load them.
 */
export const markdownToMarkup = (text: string): string => writeAll(readMarkdown(text))

const writeAll = (nodes: readonly MarkdownNode[]): string => nodes.map(write).join('')

function write(node: MarkdownNode): string {
  if (!('tag' in node)) return escapeMarkup(node.text)
  const special = SPECIAL[node.tag]
  if (special) return special(node)
  return PLAIN.has(node.tag) ? wrap(node.tag, node) : writeAll(node.children)
}

const wrap = (tag: string, { children }: MarkdownElement, attributes = '') =>
  `<${tag}${attributes}>${writeAll(children)}</${tag}>`

const PLAIN = new Set(
  'h1 h2 h3 h4 h5 h6 p ul strong em del sup blockquote code thead tbody tr'.split(' '),
)

const SPECIAL: Record<string, (element: MarkdownElement) => string> = {
  a(element) {
    const { href, dataFootnoteBackref } = element.attributes
    if (dataFootnoteBackref !== undefined) return ''
    const address = wholeAddress(href)
    return address ? wrap('a', element, ` href="${address}"`) : writeAll(element.children)
  },
  br: () => '<br>',
  hr: () => '<hr>',
  // A picture whose address is within this page is an icon.
  img: ({ attributes: { alt, src } }) =>
    textOf(src).startsWith('#') ? '' : escapeMarkup(textOf(alt)),
  input: ({ attributes: { checked } }) => (checked ? '☑ ' : '☐ '),
  li(element) {
    // A paragraph within an item would add a blank line after it.
    const [first, ...rest] = element.children
    const isShort = first && 'tag' in first && first.tag === 'p' && !rest.some(isParagraph)
    return isShort ? `<li>${writeAll(first.children)}${writeAll(rest)}</li>` : wrap('li', element)
  },
  ol: (element) => wrap('ol', element, startOf(element)),
  pre: (element) => `<pre>${escapeMarkup(plainText(element).trimEnd())}</pre>`,
  // Without borders, it would be unclear where a cell ends.
  table: (element) =>
    wrap('table', element, ' border="1" cellpadding="6" style="border-collapse: collapse"'),
  th: (element) => wrap('th', element, alignment(element, 'left')),
  td: (element) => wrap('td', element, alignment(element)),
  // The heading of the footnotes was added by the library.
  h2: (element) => (element.attributes['id'] ? '' : wrap('h2', element)),
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : '')

const isParagraph = (node: MarkdownNode) => 'tag' in node && node.tag === 'p'

/** Returns the full URL of a link, or an empty text if the link only works in this page. */
function wholeAddress(href: unknown): string {
  if (!isTextLink(href) || href.startsWith('#')) return ''
  const { href: address } = new URL(shellAssetUrl(href), globalThis.location?.href)
  return escapeMarkup(address).replaceAll('"', '&quot;')
}

const startOf = ({ attributes: { start } }: MarkdownElement) =>
  typeof start === 'number' ? ` start="${start}"` : ''

function alignment({ attributes: { align } }: MarkdownElement, usual?: string) {
  const side = align === 'right' || align === 'center' ? align : usual
  return side ? ` align="${side}"` : ''
}
