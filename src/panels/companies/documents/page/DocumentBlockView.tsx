import { memo, type ReactNode } from 'react'
import { formatMoney } from '../../../../lib/money.ts'
import { getSectionRecipient, type BlockPatch } from '../blocks/blocks.ts'
import {
  getLineItemTotal,
  getLineItems,
  toNumberOrDefaultIfBlank,
  getItemsTotal,
} from '../blocks/pricing.ts'
import {
  NO_PREVIEW,
  type DocumentBlock,
  type DocumentMeta,
  type LineItem,
  type PagePreview,
  type Recipient,
} from '../records.ts'
import {
  getDocumentBlockLabels,
  formatTodayForDocument,
  getDocumentTypeLabel,
} from '../vocabulary.ts'
import { DocumentLetterhead } from './DocumentLetterhead.tsx'
import type { Design } from './design.ts'
import { EditableText, type TextEditor } from './EditableText.tsx'

/** Data that all sections of a displayed document share. */
export interface PageData {
  doc_type: string
  brand_name: string
  preview: PagePreview | null
  document_meta: DocumentMeta
  /** Recipient of a document. Undefined for templates. */
  recipient?: Recipient
}

/** Callbacks for editing texts directly on a document's page. */
export interface PageEditor extends TextEditor {
  onChange: (id: number, patch: BlockPatch) => void
}

interface BlockViewProps {
  block: DocumentBlock
  page: PageData
  design: Design
  /**
   * Sum of the document's line items. Only passed to the section with the totals, and null if there
   * are no prices yet.
   */
  subtotal?: number | null | undefined
  active: boolean
  editor?: PageEditor | undefined
  onActivate?: ((id: number) => void) | undefined
}

/** One section of a document, as it is displayed on the page. */
export const DocumentBlockView = memo(function DocumentBlockView(props: BlockViewProps) {
  const { block, design, active, onActivate } = props
  const { config } = block
  const artworkPages = block.block_type === 'stock_collateral' && config?.artwork_pages
  if (artworkPages && artworkPages.length > 0)
    return artworkPages.map(({ name, data_uri }, index) => (
      <section key={index} className="qv-doc-picture">
        <img src={data_uri} alt={name || 'Reference page'} />
      </section>
    ))
  return (
    // Keyboard users select the section with its card. Here, only the texts are focusable.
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
      {renderDocumentBlock(props)}
    </section>
  )
})

const INTRODUCTION =
  'Thank you for the opportunity to earn your business. The following outlines our recommended scope and pricing.'

function renderDocumentBlock(props: BlockViewProps): ReactNode {
  const { block, page, design, subtotal, editor } = props
  const { id, block_type: type, title, body, config, clause } = block
  const preview = page.preview ?? NO_PREVIEW
  const changeBlock = (patch: BlockPatch) => editor?.onChange(id, patch)
  /** Renders a text of this section. The user can edit it, unless the page is read-only. */
  const renderEditableText = (
    label: string,
    value: string,
    onCommit: (text: string) => void,
    options = {},
  ) => (
    <EditableText
      label={label}
      value={value}
      editor={editor}
      field={`${id} ${label}`}
      onCommit={onCommit}
      {...options}
    />
  )

  switch (type) {
    case 'brand_header': {
      const header = { ...design.containers?.header, ...config?.surface }
      return (
        <DocumentLetterhead
          design={{ ...design, containers: { ...design.containers, header } }}
          company={preview.company}
          fallbackName={page.brand_name || 'Your Company'}
        />
      )
    }
    case 'cover': {
      const { doc_number, date } = page.document_meta
      return (
        <div className="qv-doc-cover">
          {renderEditableText(
            'Document title',
            title || getDocumentTypeLabel(page.doc_type),
            (newText) => changeBlock({ title: newText }),
          )}
          <span>
            No. {doc_number || '—'} · {date || formatTodayForDocument()}
          </span>
        </div>
      )
    }
    case 'intro_narrative':
    case 'authorization':
    case 'section':
    case 'custom':
      return (
        <>
          {type === 'section' && title && (
            <Label>
              {renderEditableText('Section heading', title, (newText) =>
                changeBlock({ title: newText }),
              )}
            </Label>
          )}
          {renderEditableText(
            'Section text',
            body || INTRODUCTION,
            (newText) => changeBlock({ body: newText }),
            {
              multiline: true,
            },
          )}
        </>
      )
    case 'party_block': {
      const recipient = getSectionRecipient(config, page.recipient)
      const { name, address } = recipient
      const changeRecipient = (field: 'name' | 'address', value: string) =>
        changeBlock({ config: { ...config, prepared_for: { ...recipient, [field]: value } } })
      return (
        <div className="qv-doc-columns">
          <div>
            <Label>Prepared for</Label>
            {renderEditableText(
              'Recipient name',
              name || 'Sample Client',
              (newText) => changeRecipient('name', newText),
              {
                className: 'qv-doc-strong',
              },
            )}
          </div>
          <div>
            <Label>Property</Label>
            {renderEditableText('Recipient address', address || '—', (newText) =>
              changeRecipient('address', newText === '—' ? '' : newText),
            )}
          </div>
        </div>
      )
    }
    case 'project_meta':
      return renderEditableText(
        'Project details',
        body || 'Scope, quantities, and dates fill from the job when the document is generated.',
        (newText) => changeBlock({ body: newText, config: { ...config, document_override: true } }),
        { multiline: true, className: 'qv-doc-muted' },
      )
    case 'line_items':
      return <PriceTable {...props} />
    case 'tiered_options':
      return <PriceTierOptions block={block} preview={preview} />
    case 'totals':
      return <PriceTotals subtotal={subtotal} preview={preview} />
    case 'clause': {
      const editClause = (field: 'title' | 'body', newText: string) =>
        changeBlock({
          [field]: newText,
          ...(clause && { clause: { ...clause, [field]: newText } }),
        })
      return (
        <>
          <Label>
            {renderEditableText('Clause heading', clause?.title || title || 'Terms', (newText) =>
              editClause('title', newText),
            )}
          </Label>
          {renderEditableText(
            'Clause text',
            clause?.body || body || 'Clause text from your library appears here.',
            (newText) => editClause('body', newText),
            { multiline: true, className: 'qv-doc-small qv-doc-muted' },
          )}
        </>
      )
    }
    case 'stock_collateral':
      return renderEditableText(
        'Collateral label',
        title || 'Collateral / brochure page',
        (newText) => changeBlock({ title: newText }),
        { className: 'qv-doc-small qv-doc-remark' },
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
      return renderEditableText(
        'Document section',
        body || getDocumentBlockLabels(type).label,
        (newText) => changeBlock({ body: newText }),
        { multiline: true },
      )
  }
}

const Label = ({ children }: { children: ReactNode }) => (
  <div className="qv-doc-label">{children}</div>
)

const Remark = ({ children }: { children: ReactNode }) => <p className="qv-doc-muted">{children}</p>

function PriceTable({ block, page, editor }: BlockViewProps) {
  const preview = page.preview ?? NO_PREVIEW
  const ownItems = getLineItems(block)
  const items = ownItems.length > 0 ? ownItems : preview.line_items
  const renameItem = (index: number, name: string) => {
    const renamed = items.map((item, itemIndex) => (itemIndex === index ? { ...item, name } : item))
    editor?.onChange(block.id, { config: { ...block.config, items: renamed } })
  }
  return (
    <div className="qv-price-table" role="table" aria-label="Pricing">
      <div className="qv-price-heading" role="row">
        {['Description', 'Qty', 'Total'].map((title) => (
          <span key={title} className="qv-doc-label" role="columnheader">
            {title}
          </span>
        ))}
      </div>
      {items.length === 0 && (
        <Remark>Add products to your pricebook to populate line items.</Remark>
      )}
      {items.map((item, index) => (
        <div
          key={index}
          className={index % 2 ? 'qv-price-row qv-price-row-alt' : 'qv-price-row'}
          role="row"
        >
          <span role="cell">
            <EditableText
              label={`Line item ${index + 1} description`}
              value={item.name}
              editor={editor}
              field={`${block.id} item ${index}`}
              onCommit={(name) => renameItem(index, name)}
            />
          </span>
          <span role="cell">{formatQuantity(item)}</span>
          <span role="cell">
            {formatMoney(getLineItemTotal(item), { symbol: preview.currency || '$' })}
          </span>
        </div>
      ))}
    </div>
  )
}

const formatQuantity = ({ qty, unit }: LineItem) =>
  `${toNumberOrDefaultIfBlank(qty, 1)} ${unit}`.trim()

interface OptionsProps {
  block: DocumentBlock
  preview: PagePreview
}

function PriceTierOptions({ block, preview }: OptionsProps) {
  const { options = [] } = block.config ?? {}
  const ownTiers = options.map(({ name, items, recommended }) => ({
    name,
    item: items
      .slice(0, 3)
      .map((item) => item.name)
      .join(', '),
    price: getItemsTotal(items),
    recommended,
  }))
  const displayedPriceTiers = (ownTiers.length > 0 ? ownTiers : preview.tiers).filter(
    ({ name }) => !block.tier || name.toLowerCase() === block.tier.toLowerCase(),
  )
  if (displayedPriceTiers.length === 0)
    return <Remark>Add priced products or services to build Good / Better / Best.</Remark>
  return (
    <div className="qv-doc-options">
      {displayedPriceTiers.map(({ name, item, price, recommended }, index) => (
        <div key={index} data-recommended={recommended || undefined}>
          <strong>{name}</strong>
          <span className="qv-doc-small qv-doc-muted">{item || '—'}</span>
          <b>{formatMoney(price, { symbol: preview.currency || '$' })}</b>
        </div>
      ))}
    </div>
  )
}

function PriceTotals({
  subtotal,
  preview,
}: {
  subtotal?: number | null | undefined
  preview: PagePreview
}) {
  const sum = subtotal ?? (preview.has_data ? preview.subtotal : null)
  if (sum === null) return <Remark>Totals appear once you add line items.</Remark>
  const amount = formatMoney(sum, { symbol: preview.currency || '$' })
  return (
    <dl className="qv-doc-totals">
      <div>
        <dt>Subtotal</dt>
        <dd>{amount}</dd>
      </div>
      <div>
        <dt>Total</dt>
        <dd>{amount}</dd>
      </div>
    </dl>
  )
}
