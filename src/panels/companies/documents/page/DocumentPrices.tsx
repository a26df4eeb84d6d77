import type { ReactNode } from 'react'
import { formatMoney } from '../../../../lib/money.ts'
import {
  getItemsTotal,
  getLineItems,
  getLineItemTotal,
  toNumberOrDefaultIfBlank,
} from '../blocks/pricing.ts'
import type { DocumentBlock, LineItem, PagePreview } from '../records.ts'
import { EditableText, type PageEditorCallbacks } from './EditableText.tsx'

interface PricesProps {
  block: DocumentBlock
  /** Sample prices, which are displayed until the document has its own. */
  preview: PagePreview
}

interface PriceTableProps extends PricesProps {
  editor: PageEditorCallbacks | undefined
}

/** The line items of a document. Their descriptions can be edited, unless the page is read-only. */
export function PriceTable({ block, preview, editor }: PriceTableProps) {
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
              assistantFieldName={`${block.id} item ${index}`}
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

/** The price tiers of a document, such as "Good," "Better," and "Best," next to each other. */
export function PriceTiers({ block, preview }: PricesProps) {
  const storedTiers = block.config?.options ?? []
  const ownTiers = storedTiers.map(({ name, items, recommended }) => ({
    name,
    // Like in `preview.tiers`, this is one text with the names of several items.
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
      {displayedPriceTiers.map(({ name, item: itemNames, price, recommended }, index) => (
        <div key={index} data-recommended={recommended || undefined}>
          <strong>{name}</strong>
          <span className="qv-doc-small qv-doc-muted">{itemNames || '—'}</span>
          <b>{formatMoney(price, { symbol: preview.currency || '$' })}</b>
        </div>
      ))}
    </div>
  )
}

interface PriceTotalsProps {
  /** Sum of the document's line items. Null if there are no prices yet. */
  subtotal: number | null
  preview: PagePreview
}

export function PriceTotals({ subtotal, preview }: PriceTotalsProps) {
  // Without prices of its own, a template displays the sum of the sample prices.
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

const Remark = ({ children }: { children: ReactNode }) => <p className="qv-doc-muted">{children}</p>
