/*
 * Builds one HTML string from a document's blocks by rendering the app's own React block view to
 * static markup. The loosely typed preview and meta go through their readers first, the design
 * comes from the blocks, and the subtotal is computed once, then used both to choose the printed
 * blocks and to render them. The styles are read from the app's CSS files and placed in the head,
 * followed by those of the document's own design.
 */
import { readFileSync } from 'node:fs'
import { createElement, type ReactNode } from 'react'
import { renderToStaticMarkup } from 'react-dom/server'
import {
  getLineItems,
  getFirstItemListTotal,
} from '../../../src/panels/companies/documents/blocks/pricing.ts'
import { DocumentBlockView } from '../../../src/panels/companies/documents/page/DocumentBlockView.tsx'
import {
  hasFooter,
  readDocumentDesign,
} from '../../../src/panels/companies/documents/page/design.ts'
import {
  getDocumentPageCss,
  getDocumentPageStyle,
} from '../../../src/panels/companies/documents/page/pageCss.ts'
import {
  readMeta,
  readPagePreview,
  type DocumentBlock,
  type PagePreview,
} from '../../../src/panels/companies/documents/records.ts'

export interface PrintedDocument {
  name: string
  doc_type: string
  blocks: DocumentBlock[]
  preview: object
  meta: object
}

/**
 * Renders a document as a complete HTML page for printing. It looks like the document in the app,
 * but without placeholders and other parts that only help while editing.
 */
export function renderDocumentHtml({ name, doc_type, blocks, ...given }: PrintedDocument): string {
  const preview = readPagePreview(given.preview)
  const design = readDocumentDesign(blocks)
  // The opacity is a percentage: the default of 10 becomes a CSS opacity of 0.1.
  const { background_image, background_fit, background_opacity = 10 } = design
  const { header_graphic, footer_graphic, footer_text } = design
  const subtotal = getFirstItemListTotal(blocks)
  const page = { doc_type, brand_name: '', document_meta: readMeta(given.meta), preview }
  // Without a source this returns the falsy value, for which React renders nothing, so optional
  // images need no check at the call.
  const createImageElement = (source: string | undefined, extraProps = {}) =>
    source && createElement('img', { src: source, alt: '', ...extraProps })
  const createDiv = (className: string, ...children: ReactNode[]) =>
    createElement('div', { className }, ...children)

  const paper = createElement(
    'div',
    { className: 'qv-document-paper', style: getDocumentPageStyle(design) },
    createImageElement(background_image?.data_uri, {
      className: 'qv-doc-background',
      style: { objectFit: background_fit ?? 'cover', opacity: background_opacity / 100 },
    }),
    header_graphic && createDiv('qv-page-header', createImageElement(header_graphic.data_uri)),
    blocks
      .filter((block) => block.is_visible && hasPrintableContent(block, subtotal, preview))
      .map((block) =>
        createElement(DocumentBlockView, {
          key: block.id,
          block,
          page,
          design,
          subtotal,
          active: false,
        }),
      ),
    hasFooter(design) &&
      createDiv('qv-doc-footer', createImageElement(footer_graphic?.data_uri), footer_text),
  )
  const html = createElement(
    'html',
    { lang: 'en' },
    createElement(
      'head',
      null,
      createElement('meta', { charSet: 'utf-8' }),
      createElement('title', null, name),
      createElement(
        'style',
        null,
        `${buildDocumentPageCss()}\n${getDocumentPageCss(design, blocks)}`,
      ),
    ),
    createElement('body', null, paper),
  )
  // React doesn't render a doctype, so it is put in front here; without it browsers would use
  // quirks mode.
  return `<!doctype html>${renderToStaticMarkup(html)}`
}

/**
 * Returns whether a section of a document is printed. Sections without content and the record of
 * electronic signatures are left out.
 */
function hasPrintableContent(
  block: DocumentBlock,
  subtotal: number | null,
  sample: PagePreview,
): boolean {
  // Sample data from the preview counts as content. With no prices, totals is left out if has_data
  // is false, but printed if it is true. Block types without a case here are printed even when
  // they are empty.
  switch (block.block_type) {
    case 'line_items':
      return getLineItems(block).length > 0 || sample.line_items.length > 0
    case 'tiered_options':
      return Boolean(block.config?.options?.length) || sample.tiers.length > 0
    case 'totals':
      return subtotal !== null || sample.has_data
    case 'project_meta':
      return Boolean(block.body)
    case 'esign_audit':
      return false
    default:
      return true
  }
}

/** Returns the CSS that the app uses for the pages of documents, with the colors for paper. */
function buildDocumentPageCss(): string {
  // Takes just the --qv-paper- declarations out of the token file and puts them on :root. Both
  // paths are relative, so the process has to run from the project's root folder.
  const colors = readFileSync('src/kit/styles/tokens.css', 'utf8').match(/--qv-paper-[^;]+;/g)
  const look = readFileSync('src/panels/companies/documents/page/page.css', 'utf8')
  return `:root{${colors?.join('')}}\n*{box-sizing:border-box}\nbody,p,dl,dd{margin:0}\n${look}\n${PRINT_STYLES}`
}

/**
 * Stands after page.css in the style text so that it can override it. On paper, break-inside keeps
 * a block from being split over two sheets where it fits on one.
 */
const PRINT_STYLES = `@media print {
  .qv-document-paper { max-width: none !important; aspect-ratio: auto !important; overflow: visible; box-shadow: none; print-color-adjust: exact }
  .qv-doc-block { break-inside: avoid }
}`
