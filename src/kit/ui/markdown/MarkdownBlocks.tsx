import { createElement, Fragment, memo, type ComponentType, type ReactNode } from 'react'
import { isTextLink } from '../../../lib/urls.ts'
import { FootnoteLink } from './FootnoteLink.tsx'
import { OutsideLink, TextPicture } from './pieces.tsx'
import { plainText, type MarkdownElement, type MarkdownNode, type MarkdownText } from './tree.ts'
import './markdown.css'

/** Components that can be replaced in each place. */
export interface MarkdownParts {
  Link: ComponentType<MarkdownLinkProps>
  Image: ComponentType<MarkdownImageProps>
  Code: ComponentType<MarkdownCodeProps>
  /** Whether `Link` renders a block for an address, which a paragraph can't contain. */
  isBlock?: (href: string) => boolean
}

/**
 * Addresses are passed as they were written. If a text may not link to an address, only the text of
 * the link is rendered.
 */
export interface MarkdownLinkProps {
  href: string
  title?: string | undefined
  children?: ReactNode
}

/** The component has to check whether the address is safe. */
export interface MarkdownImageProps {
  src: string
  alt: string
  title?: string | undefined
}

export interface MarkdownCodeProps {
  code: string
  /** The first word after the opening fence. */
  language: string
}

/** Renders the text of the blocks for which `covers` returns true. */
export interface MarkdownTextPlugin {
  covers(block: MarkdownNode): boolean
  draw(text: MarkdownText): ReactNode
}

interface Drawing {
  parts: MarkdownParts
  plugin?: MarkdownTextPlugin | undefined
}

interface MarkdownBlocksProps extends Partial<Drawing> {
  blocks: readonly MarkdownNode[]
}

const PARTS: MarkdownParts = {
  Link: OutsideLink,
  Image: TextPicture,
  Code: ({ code }) => (
    <pre>
      <code translate="no">{code}</code>
    </pre>
  ),
}

/** Blocks are compared in groups of this size, because checking each of them would be slow. */
const TOGETHER = 50

/** Renders a tree. A block isn't rendered again if its node is the same as before. */
export function MarkdownBlocks({ blocks, parts = PARTS, plugin }: MarkdownBlocksProps) {
  return Array.from({ length: Math.ceil(blocks.length / TOGETHER) }, (_, index) => {
    const nodes = blocks.slice(index * TOGETHER, (index + 1) * TOGETHER)
    return <Run key={index} nodes={nodes} parts={parts} plugin={pluginFor(nodes.at(-1), plugin)} />
  })
}

interface RunProps extends Drawing {
  nodes: readonly MarkdownNode[]
}

const Run = memo(
  function Run({ nodes, parts, plugin }: RunProps) {
    return nodes.map((node, index) => (
      <Block key={index} node={node} parts={parts} plugin={pluginFor(node, plugin)} />
    ))
  },
  (before, now) =>
    before.parts === now.parts &&
    // The output of the plugin can change at any time.
    before.plugin === undefined &&
    now.plugin === undefined &&
    before.nodes.length === now.nodes.length &&
    before.nodes.every((node, index) => node === now.nodes[index]),
)

const pluginFor = (node: MarkdownNode | undefined, plugin: MarkdownTextPlugin | undefined) =>
  node && plugin?.covers(node) ? plugin : undefined

const Block = memo(function Block({ node, ...drawing }: Drawing & { node: MarkdownNode }) {
  return draw(node, drawing)
})

/**
 * These contain blocks, and grow while an answer is streaming. Their finished blocks aren't
 * rendered again.
 */
const HOLDERS = new Set(['ul', 'ol', 'li', 'blockquote', 'tbody'])

/**
 * The elements that Markdown creates, with the attributes of each. For any other element, only the
 * content is rendered.
 */
const ATTRIBUTES: Record<string, (element: MarkdownElement) => object | null> = {
  ...Object.fromEntries(
    'h1 h2 h3 h4 h5 h6 hr br strong em del sup thead tbody tr'
      .split(' ')
      .map((tag) => [tag, () => null]),
  ),
  // Bullets are where the text begins, in either direction.
  ul: () => ({ dir: 'auto' }),
  ol: ({ attributes }) => ({ dir: 'auto', start: attributes['start'] }),
  blockquote: () => ({ dir: 'auto' }),
  li: ({ attributes }) => ({ id: attributes['id'], 'data-task': isTask(attributes) || undefined }),
  td: alignment,
  input: ({ attributes }) => ({
    type: 'checkbox',
    checked: attributes['checked'] === true,
    disabled: true,
    'aria-label': attributes['checked'] ? 'Done' : 'Open',
  }),
  section: () => ({ className: 'qv-md-notes', 'aria-label': 'Footnotes' }),
}

function draw(node: MarkdownNode, drawing: Drawing): ReactNode {
  if (!('tag' in node)) return drawing.plugin?.draw(node) ?? node.text
  const special = SPECIAL[node.tag]
  if (special) return special(node, drawing)
  const attributes = ATTRIBUTES[node.tag]
  if (!attributes) return plainText(node)
  if (HOLDERS.has(node.tag))
    return createElement(
      node.tag,
      attributes(node),
      <MarkdownBlocks blocks={node.children} {...drawing} />,
    )
  return createElement(node.tag, attributes(node), ...inside(node, drawing))
}

/** Children that are passed one by one need no keys. */
const inside = ({ children }: MarkdownElement, drawing: Drawing) =>
  children.map((child) => draw(child, drawing))

const SPECIAL: Record<string, (element: MarkdownElement, drawing: Drawing) => ReactNode> = {
  p(element, drawing) {
    const { isBlock } = drawing.parts
    const holdsBlock = element.children.some(
      (child) => 'tag' in child && child.tag === 'a' && isBlock?.(textOf(child.attributes['href'])),
    )
    return createElement(holdsBlock ? 'div' : 'p', null, ...inside(element, drawing))
  },
  a(element, drawing) {
    const { href, title, id, dataFootnoteRef, dataFootnoteBackref } = element.attributes
    const children = inside(element, drawing)
    if (dataFootnoteBackref !== undefined) return <FootnoteLink href={textOf(href)} />
    if (dataFootnoteRef !== undefined)
      return createElement(FootnoteLink, { id: textOf(id), href: textOf(href) }, ...children)
    if (!isTextLink(href)) return createElement(Fragment, null, ...children)
    return createElement(
      drawing.parts.Link,
      { href, title: textOf(title) || undefined },
      ...children,
    )
  },
  img({ attributes: { src, alt, title } }, { parts: { Image } }) {
    return <Image src={textOf(src)} alt={textOf(alt)} title={textOf(title) || undefined} />
  },
  pre(element, { parts: { Code } }) {
    const [inner] = element.children
    const names = inner && 'tag' in inner ? inner.attributes['className'] : undefined
    const language = Array.isArray(names) ? textOf(names[0]).replace(/^language-/, '') : ''
    return <Code code={plainText(element).replace(/\n$/, '')} language={language} />
  },
  code: (element) => <code translate="no">{plainText(element)}</code>,
  table: (element, drawing) => (
    <div className="qv-md-table" ref={scrollsByKeyboard}>
      {createElement('table', null, ...inside(element, drawing))}
    </div>
  ),
  // An empty heading doesn't name its column, so screen readers should announce the number of the
  // column instead.
  th: (element, drawing) =>
    createElement(
      element.children.length > 0 ? 'th' : 'td',
      alignment(element),
      ...inside(element, drawing),
    ),
  // This is the heading of the footnotes, which is already the label of their section.
  h2: (element, drawing) =>
    element.attributes['id'] ? null : createElement('h2', null, ...inside(element, drawing)),
}

/** Makes a wide table focusable, so that the arrow keys can scroll it. */
function scrollsByKeyboard(box: HTMLElement | null) {
  if (!box) return undefined
  const watcher = new ResizeObserver(() => {
    const scrolls = box.scrollWidth > box.clientWidth
    const marks = { tabindex: '0', role: 'region', 'aria-label': 'Table' }
    for (const [name, value] of Object.entries(marks))
      if (scrolls) box.setAttribute(name, value)
      else box.removeAttribute(name)
  })
  watcher.observe(box)
  if (box.firstElementChild) watcher.observe(box.firstElementChild)
  return () => watcher.disconnect()
}

function alignment({ attributes: { align } }: MarkdownElement) {
  return align ? { style: { textAlign: align } } : null
}

const isTask = ({ className }: MarkdownElement['attributes']) =>
  Array.isArray(className) && className.includes('task-list-item')

const textOf = (value: unknown) => (typeof value === 'string' ? value : '')
