import { useMemo, type ReactNode } from 'react'
import { getFirstItemListTotal } from '../blocks/pricing.ts'
import type { DocumentBlock } from '../records.ts'
import { hasFooter } from './design.ts'
import type { Design } from './readDesign.ts'
import { DocumentBlockView, type PageData } from './DocumentBlockView.tsx'
import type { PageEditorCallbacks } from './EditableText.tsx'
import { getDocumentPageCss, getDocumentPageStyle } from './pageCss.ts'
import './page.css'

interface DocumentPageProps {
  blocks: readonly DocumentBlock[]
  design: Design
  page: PageData
  /** CSS that declares the fonts of the document. */
  fontCss: string
  activeBlockId?: number | null
  /** Callbacks for editing texts on the page. Undefined if the page is read-only. */
  editor?: PageEditorCallbacks | undefined
  /** Called with the id of a block when the user clicks on it. */
  onActivate?: (id: number) => void
  /** Shown below the document's page. */
  children?: ReactNode
}

/** A template or document as the customer sees it: on white paper in every theme. */
export function DocumentPage(props: DocumentPageProps) {
  const { blocks, design, page, fontCss, activeBlockId, editor, onActivate, children } = props
  const css = useMemo(() => getDocumentPageCss(design, blocks), [design, blocks])
  const subtotal = useMemo(() => getFirstItemListTotal(blocks), [blocks])
  const visibleBlocks = blocks.filter(({ is_visible }) => is_visible)
  const { background_image, background_fit = 'cover', background_opacity = 10 } = design
  const { header_graphic, footer_graphic, footer_text } = design
  return (
    <>
      <div className="qv-document-paper" style={getDocumentPageStyle(design)}>
        <style>{`${fontCss}\n${css}`}</style>
        {background_image && (
          <img
            className="qv-doc-background"
            src={background_image.data_uri}
            alt=""
            style={{ objectFit: background_fit, opacity: background_opacity / 100 }}
          />
        )}
        {header_graphic && (
          <div className="qv-page-header">
            <img src={header_graphic.data_uri} alt="Document header" />
          </div>
        )}
        {visibleBlocks.length === 0 && (
          <p className="qv-doc-muted qv-doc-nothing">
            Nothing visible — turn a section on to see it on the page.
          </p>
        )}
        {visibleBlocks.map((block) => (
          <DocumentBlockView
            key={block.editor_key}
            block={block}
            page={page}
            design={design}
            subtotal={block.block_type === 'totals' ? subtotal : undefined}
            active={block.id === activeBlockId}
            editor={editor}
            onActivate={onActivate}
          />
        ))}
        {hasFooter(design) && (
          <div className="qv-doc-footer">
            {footer_graphic && <img src={footer_graphic.data_uri} alt="Document footer graphic" />}
            {footer_text}
          </div>
        )}
      </div>
      {children}
    </>
  )
}
