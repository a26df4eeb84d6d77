import { createElement, Fragment, memo, type ComponentType, type ReactNode } from 'react'
import { isLinkAllowedInText } from '../../../lib/urls.ts'
import { FootnoteLink } from './FootnoteLink.tsx'
import { NewTabLink, UntrustedImage } from './externalContent.tsx'
import {
  getMarkdownPlainText,
  type MarkdownElement,
  type MarkdownNode,
  type MarkdownText,
} from './tree.ts'
import './markdown.css'

/**
 * The components that render links, images and code in Markdown. Each feature that displays
 * Markdown can pass its own.
 */
export interface MarkdownParts {
  Link: ComponentType<MarkdownLinkProps>
  Image: ComponentType<MarkdownImageProps>
  Code: ComponentType<MarkdownCodeProps>
  /**
   * Returns whether `Link` renders a block element for this address. Its paragraph is then rendered
   * as a `<div>`, because a `<p>` can't contain blocks.
   */
  isBlock?: (href: string) => boolean
}

/**
 * Props of the component that renders links in Markdown. `href` is passed as it was written in the
 * text. If the address isn't allowed, only the text of the link is rendered, without this
 * component.
 */
export interface MarkdownLinkProps {
  href: string
  title?: string | undefined
  children?: ReactNode
}

/**
 * Props of the component that renders images in Markdown. The component has to check whether the
 * address in `src` is safe.
 */
export interface MarkdownImageProps {
  src: string
  alt: string
  title?: string | undefined
}

export interface MarkdownCodeProps {
  code: string
  /** The language of a code block: the first word after the opening "```", such as "json". */
  language: string
}

/**
 * Replaces the default rendering of text in all Markdown blocks for which `appliesTo` returns true.
 */
export interface MarkdownTextPlugin {
  appliesTo(block: MarkdownNode): boolean
  render(text: MarkdownText): ReactNode
}

interface RenderOptions {
  parts: MarkdownParts
  plugin?: MarkdownTextPlugin | undefined
}

interface MarkdownBlocksProps extends Partial<RenderOptions> {
  blocks: readonly MarkdownNode[]
}

const PARTS: MarkdownParts = {
  Link: NewTabLink,
  Image: UntrustedImage,
  Code: ({ code }) => (
    <pre>
      <code translate="no">{code}</code>
    </pre>
  ),
}

/**
 * Number of Markdown blocks that are compared as one group when the text changes, because checking
 * each block would be slow.
 */
const GROUP_SIZE = 50

/** Renders parsed Markdown. A block only re-renders if its node has changed. */
export function MarkdownBlocks({ blocks, parts = PARTS, plugin }: MarkdownBlocksProps) {
  return Array.from({ length: Math.ceil(blocks.length / GROUP_SIZE) }, (_, index) => {
    const nodes = blocks.slice(index * GROUP_SIZE, (index + 1) * GROUP_SIZE)
    return (
      <BlockGroup
        key={index}
        nodes={nodes}
        parts={parts}
        plugin={getApplicablePlugin(nodes.at(-1), plugin)}
      />
    )
  })
}

interface BlockGroupProps extends RenderOptions {
  nodes: readonly MarkdownNode[]
}

const BlockGroup = memo(
  function MarkdownBlockGroup({ nodes, parts, plugin }: BlockGroupProps) {
    return nodes.map((node, index) => (
      <Block key={index} node={node} parts={parts} plugin={getApplicablePlugin(node, plugin)} />
    ))
  },
  (before, now) =>
    before.parts === now.parts &&
    // Always re-render blocks with a plugin, because its output can change at any time.
    before.plugin === undefined &&
    now.plugin === undefined &&
    before.nodes.length === now.nodes.length &&
    before.nodes.every((node, index) => node === now.nodes[index]),
)

const getApplicablePlugin = (
  node: MarkdownNode | undefined,
  plugin: MarkdownTextPlugin | undefined,
) => (node && plugin?.appliesTo(node) ? plugin : undefined)

const Block = memo(function Block({ node, ...drawing }: RenderOptions & { node: MarkdownNode }) {
  return renderMarkdownNode(node, drawing)
})

/**
 * Elements that contain blocks, and grow while an answer is streaming. Their finished blocks aren't
 * rendered again.
 */
const BLOCK_CONTAINERS = new Set(['ul', 'ol', 'li', 'blockquote', 'tbody'])

/**
 * For each HTML element that Markdown can create, a function that returns its attributes. Of any
 * other element, only the content is rendered.
 */
const ATTRIBUTES: Record<string, (element: MarkdownElement) => object | null> = {
  ...Object.fromEntries(
    'h1 h2 h3 h4 h5 h6 hr br strong em del sup thead tbody tr'
      .split(' ')
      .map((tag) => [tag, () => null]),
  ),
  // Put the bullets of a list on the side where its text begins, also for languages that are
  // written from right to left.
  ul: () => ({ dir: 'auto' }),
  ol: ({ attributes }) => ({ dir: 'auto', start: attributes['start'] }),
  blockquote: () => ({ dir: 'auto' }),
  li: ({ attributes }) => ({
    id: attributes['id'],
    'data-task': isTaskListItem(attributes) || undefined,
  }),
  td: getAlignmentProps,
  input: ({ attributes }) => ({
    type: 'checkbox',
    checked: attributes['checked'] === true,
    disabled: true,
    'aria-label': attributes['checked'] ? 'Done' : 'Open',
  }),
  section: () => ({ className: 'qv-md-notes', 'aria-label': 'Footnotes' }),
}

function renderMarkdownNode(node: MarkdownNode, options: RenderOptions): ReactNode {
  if (!('tag' in node)) return options.plugin?.render(node) ?? node.text
  const renderer = RENDERERS[node.tag]
  if (renderer) return renderer(node, options)
  const attributes = ATTRIBUTES[node.tag]
  if (!attributes) return getMarkdownPlainText(node)
  if (BLOCK_CONTAINERS.has(node.tag))
    return createElement(
      node.tag,
      attributes(node),
      <MarkdownBlocks blocks={node.children} {...options} />,
    )
  return createElement(node.tag, attributes(node), ...renderMarkdownChildren(node, options))
}

/**
 * Renders the children of a Markdown element. Pass the result to `createElement` as separate
 * arguments, because the children have no keys.
 */
const renderMarkdownChildren = ({ children }: MarkdownElement, options: RenderOptions) =>
  children.map((child) => renderMarkdownNode(child, options))

const RENDERERS: Record<string, (element: MarkdownElement, options: RenderOptions) => ReactNode> = {
  p(element, options) {
    const { isBlock } = options.parts
    const containsBlock = element.children.some(
      (child) =>
        'tag' in child && child.tag === 'a' && isBlock?.(toTextOrEmpty(child.attributes['href'])),
    )
    return createElement(
      containsBlock ? 'div' : 'p',
      null,
      ...renderMarkdownChildren(element, options),
    )
  },
  a(element, options) {
    const { href, title, id, dataFootnoteRef, dataFootnoteBackref } = element.attributes
    const children = renderMarkdownChildren(element, options)
    if (dataFootnoteBackref !== undefined) return <FootnoteLink href={toTextOrEmpty(href)} />
    if (dataFootnoteRef !== undefined)
      return createElement(
        FootnoteLink,
        { id: toTextOrEmpty(id), href: toTextOrEmpty(href) },
        ...children,
      )
    if (!isLinkAllowedInText(href)) return createElement(Fragment, null, ...children)
    return createElement(
      options.parts.Link,
      { href, title: toTextOrEmpty(title) || undefined },
      ...children,
    )
  },
  img({ attributes: { src, alt, title } }, { parts: { Image } }) {
    return (
      <Image
        src={toTextOrEmpty(src)}
        alt={toTextOrEmpty(alt)}
        title={toTextOrEmpty(title) || undefined}
      />
    )
  },
  pre(element, { parts: { Code } }) {
    const [inner] = element.children
    const names = inner && 'tag' in inner ? inner.attributes['className'] : undefined
    const language = Array.isArray(names) ? toTextOrEmpty(names[0]).replace(/^language-/, '') : ''
    return <Code code={getMarkdownPlainText(element).replace(/\n$/, '')} language={language} />
  },
  code: (element) => <code translate="no">{getMarkdownPlainText(element)}</code>,
  table: (element, options) => (
    <div className="qv-md-table" ref={makeTableScrollableByKeyboard}>
      {createElement('table', null, ...renderMarkdownChildren(element, options))}
    </div>
  ),
  // Render an empty header cell of a table as a normal cell. It doesn't name its column, so screen
  // readers should announce the number of the column instead.
  th: (element, options) =>
    createElement(
      element.children.length > 0 ? 'th' : 'td',
      getAlignmentProps(element),
      ...renderMarkdownChildren(element, options),
    ),
  // Leaves out the heading of the footnotes, whose text is already the label of their section.
  h2: (element, options) =>
    element.attributes['id']
      ? null
      : createElement('h2', null, ...renderMarkdownChildren(element, options)),
}

/** Makes a wide table focusable, so that the arrow keys can scroll it. */
function makeTableScrollableByKeyboard(box: HTMLElement | null) {
  if (!box) return undefined
  const watcher = new ResizeObserver(() => {
    const scrolls = box.scrollWidth > box.clientWidth
    const attributes = { tabindex: '0', role: 'region', 'aria-label': 'Table' }
    for (const [name, value] of Object.entries(attributes))
      if (scrolls) box.setAttribute(name, value)
      else box.removeAttribute(name)
  })
  watcher.observe(box)
  if (box.firstElementChild) watcher.observe(box.firstElementChild)
  return () => watcher.disconnect()
}

function getAlignmentProps({ attributes: { align } }: MarkdownElement) {
  return align ? { style: { textAlign: align } } : null
}

const isTaskListItem = ({ className }: MarkdownElement['attributes']) =>
  Array.isArray(className) && className.includes('task-list-item')

const toTextOrEmpty = (value: unknown) => (typeof value === 'string' ? value : '')
