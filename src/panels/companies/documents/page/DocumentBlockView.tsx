import { memo, type ReactNode } from 'react'
import { getBlockRecipient, type BlockPatch } from '../blocks/blocks.ts'
import {
  NO_PREVIEW,
  type DocumentBlock,
  type DocumentMeta,
  type PagePreview,
  type Recipient,
} from '../records.ts'
import { getBlockTypeDetails, formatTodayForDocument, getDocumentTypeLabel } from '../vocabulary.ts'
import { DocumentLetterhead } from './DocumentLetterhead.tsx'
import { PriceTable, PriceTiers, PriceTotals } from './DocumentPrices.tsx'
import type { Design } from './readDesign.ts'
import { EditableText, type PageEditorCallbacks } from './EditableText.tsx'

/** Data that all blocks of a displayed document share. */
export interface PageData {
  doc_type: string
  brand_name: string
  preview: PagePreview | null
  document_meta: DocumentMeta
  /** Recipient of a document. Undefined for templates. */
  recipient?: Recipient
}

interface BlockViewProps {
  block: DocumentBlock
  page: PageData
  design: Design
  /**
   * Sum of the document's line items. Only passed to the block with the totals, and null if there
   * are no prices yet.
   */
  subtotal?: number | null | undefined
  active: boolean
  editor?: PageEditorCallbacks | undefined
  /** Called when the user clicks on the block. */
  onActivate?: ((id: number) => void) | undefined
}

/** One block of a document, as it is displayed on the page. */
export const DocumentBlockView = memo(function DocumentBlockView(props: BlockViewProps) {
  const { block, design, active, onActivate } = props
  const { config } = block
  const artworkPages = (block.block_type === 'stock_collateral' && config?.artwork_pages) || []
  // Pictures of inserted pages fill the whole width, so they don't get the margins of other blocks.
  if (artworkPages.length > 0)
    return artworkPages.map(({ name, data_uri }, index) => (
      <section key={index} className="qv-doc-picture">
        <img src={data_uri} alt={name || 'Reference page'} />
      </section>
    ))
  return (
    // Keyboard users select the block with its card. Here, only the texts are focusable.
    // oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/no-static-element-interactions
    <section
      id={`doc-block-${block.id}`}
      className="qv-doc-block"
      data-doc-type={block.block_type}
      data-active={active || undefined}
      data-new-page={config?.page_break_before || undefined}
      style={
        design.margin_mm === undefined ? undefined : { paddingInline: `${design.margin_mm}mm` }
      }
      onClick={onActivate && (() => onActivate(block.id))}
    >
      <BlockContent {...props} />
    </section>
  )
})

function BlockContent(props: BlockViewProps): ReactNode {
  const { block, page, subtotal, editor } = props
  const { block_type: type, title, body, config } = block
  const preview = page.preview ?? NO_PREVIEW
  switch (type) {
    case 'brand_header':
      return <Letterhead {...props} />
    case 'cover':
      return <DocumentTitle {...props} />
    case 'intro_narrative':
    case 'authorization':
    case 'section':
    case 'custom':
      return <TextBlock {...props} />
    case 'party_block':
      return <RecipientDetails {...props} />
    case 'project_meta':
      return (
        <EditableBlockText
          block={block}
          editor={editor}
          label="Project details"
          text={
            body || 'Scope, quantities, and dates fill from the job when the document is generated.'
          }
          // `document_override` marks details that were edited in this document.
          getPatch={(newText) => ({
            body: newText,
            config: { ...config, document_override: true },
          })}
          multiline
          className="qv-doc-muted"
        />
      )
    case 'line_items':
      return <PriceTable block={block} preview={preview} editor={editor} />
    case 'tiered_options':
      return <PriceTiers block={block} preview={preview} />
    case 'totals':
      return <PriceTotals subtotal={subtotal ?? null} preview={preview} />
    case 'clause':
      return <ClauseText {...props} />
    case 'stock_collateral':
      return (
        <EditableBlockText
          block={block}
          editor={editor}
          label="Collateral label"
          text={title || 'Collateral / brochure page'}
          getPatch={(newText) => ({ title: newText })}
          className="qv-doc-small qv-doc-remark"
        />
      )
    case 'signature':
      return (
        <div className="qv-doc-signature">
          <Label>accepted by</Label>
          <Label>date</Label>
        </div>
      )
    case 'esign_audit':
      return (
        <p className="qv-doc-small qv-doc-remark">
          E-signature audit trail (timestamp, IP, signer) is appended here on signing.
        </p>
      )
    default:
      return (
        <EditableBlockText
          block={block}
          editor={editor}
          label="Document section"
          text={body || getBlockTypeDetails(type).label}
          getPatch={(newText) => ({ body: newText })}
          multiline
        />
      )
  }
}

interface EditableBlockTextProps extends Pick<BlockViewProps, 'block' | 'editor'> {
  label: string
  /** The text, or a placeholder. A placeholder is only saved if the user edits it. */
  text: string
  /** Returns the change to save after the user has edited the text. */
  getPatch: (newText: string) => BlockPatch
  isHeading?: boolean
  multiline?: boolean
  className?: string
}

/** A text of a block. The user can edit it on the page, unless the page is read-only. */
const EditableBlockText = ({
  block,
  editor,
  label,
  text,
  getPatch,
  ...textProps
}: EditableBlockTextProps) => (
  <EditableText
    {...textProps}
    label={label}
    value={text}
    editor={editor}
    assistantFieldName={`${block.id} ${label}`}
    onCommit={(newText) => editor?.onChange(block.id, getPatch(newText))}
  />
)

const Label = ({ children }: { children: ReactNode }) => (
  <div className="qv-doc-label">{children}</div>
)

function Letterhead({ block, page, design }: BlockViewProps) {
  // The style of this block takes precedence over the header style of the whole document.
  const header = { ...design.containers?.header, ...block.config?.surface }
  return (
    <DocumentLetterhead
      design={{ ...design, containers: { ...design.containers, header } }}
      company={page.preview?.company}
      fallbackName={page.brand_name || 'Your Company'}
    />
  )
}

function DocumentTitle({ block, page, editor }: BlockViewProps) {
  const { doc_number, date } = page.document_meta
  return (
    <div className="qv-doc-cover">
      <EditableBlockText
        block={block}
        editor={editor}
        label="Document title"
        isHeading
        text={block.title || getDocumentTypeLabel(page.doc_type)}
        getPatch={(newText) => ({ title: newText })}
      />
      <span>
        No. {doc_number || '—'} · {date || formatTodayForDocument()}
      </span>
    </div>
  )
}

const INTRODUCTION =
  'Thank you for the opportunity to earn your business. The following outlines our recommended scope and pricing.'

function TextBlock({ block, editor }: BlockViewProps) {
  const { block_type, title, body } = block
  return (
    <>
      {block_type === 'section' && title && (
        <Label>
          <EditableBlockText
            block={block}
            editor={editor}
            label="Section heading"
            isHeading
            text={title}
            getPatch={(newText) => ({ title: newText })}
          />
        </Label>
      )}
      <EditableBlockText
        block={block}
        editor={editor}
        label="Section text"
        text={body || INTRODUCTION}
        getPatch={(newText) => ({ body: newText })}
        multiline
      />
    </>
  )
}

function RecipientDetails({ block, page, editor }: BlockViewProps) {
  const { config } = block
  const recipient = getBlockRecipient(config, page.recipient)
  const getRecipientPatch = (changes: Partial<Recipient>): BlockPatch => ({
    config: { ...config, prepared_for: { ...recipient, ...changes } },
  })
  return (
    <div className="qv-doc-columns">
      <div>
        <Label>Prepared for</Label>
        <EditableBlockText
          block={block}
          editor={editor}
          label="Recipient name"
          text={recipient.name || 'Sample Client'}
          getPatch={(name) => getRecipientPatch({ name })}
          className="qv-doc-strong"
        />
      </div>
      <div>
        <Label>Property</Label>
        <EditableBlockText
          block={block}
          editor={editor}
          label="Recipient address"
          text={recipient.address || '—'}
          // An empty address is displayed as a dash, so entering a dash clears the address.
          getPatch={(address) => getRecipientPatch({ address: address === '—' ? '' : address })}
        />
      </div>
    </div>
  )
}

function ClauseText({ block, editor }: BlockViewProps) {
  const { title, body, clause } = block
  // A block stores the texts of its clause twice: in its own fields, and in `clause`. Change both,
  // because `clause` takes precedence here.
  const getClausePatch = (changes: { title: string } | { body: string }): BlockPatch => ({
    ...changes,
    ...(clause && { clause: { ...clause, ...changes } }),
  })
  return (
    <>
      <Label>
        <EditableBlockText
          block={block}
          editor={editor}
          label="Clause heading"
          isHeading
          text={clause?.title || title || 'Terms'}
          getPatch={(newTitle) => getClausePatch({ title: newTitle })}
        />
      </Label>
      <EditableBlockText
        block={block}
        editor={editor}
        label="Clause text"
        text={clause?.body || body || 'Clause text from your library appears here.'}
        getPatch={(newBody) => getClausePatch({ body: newBody })}
        multiline
        className="qv-doc-small qv-doc-muted"
      />
    </>
  )
}
