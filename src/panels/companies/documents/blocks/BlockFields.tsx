import { Button, HintText, IconButton } from '../../../../kit/ui/index.ts'
import { formatMoney } from '../../../../lib/money.ts'
import type { DocumentBlock, LineItem } from '../records.ts'
import { getBlockTypeDetails } from '../vocabulary.ts'
import { getBlockName } from './blocks.ts'
import { InlineSaveField, QuantityInput } from './fields.tsx'
import {
  changeQuantityInConfig,
  getItemsTotal,
  getLineItems,
  getLineItemTotal,
  getPriceTiers,
  removeItemFromConfig,
  toNumberOrDefaultIfBlank,
  type TierIndex,
} from './pricing.ts'
import type { BlockActions } from './BlockActions.ts'
import { RECIPIENT_SOURCES } from './RecipientPicker.tsx'
import type { ChooserTarget } from './DocumentContentChooser.tsx'

export interface BlockFieldsProps {
  block: DocumentBlock
  blockActions: BlockActions
  openChooser: (target: ChooserTarget) => void
  /** Whether the document is read-only or something is being saved. */
  areButtonsDisabled: boolean
  /** Whether the document is read-only. Text fields stay editable during a save. */
  isReadOnly: boolean
}

/** The fields and buttons for the content of a document's block. They depend on its type. */
export function BlockFields(props: BlockFieldsProps) {
  const { block_type: type } = props.block
  switch (type) {
    case 'cover':
      return <DocumentTitleField {...props} />
    case 'party_block':
      return <RecipientSourceButtons {...props} />
    case 'line_items':
      return <LineItemsContent {...props} />
    case 'tiered_options':
      return <PriceTiersContent {...props} />
    case 'clause':
      return <SwapClauseButton {...props} />
    default:
      return getBlockTypeDetails(type).kind === 'text' ? <BlockTextField {...props} /> : null
  }
}

const DocumentTitleField = ({ block, blockActions, isReadOnly }: BlockFieldsProps) => (
  <InlineSaveField
    onTyping={blockActions.onTyping}
    name={`${block.id} title`}
    label="Document title"
    placeholder="Document title"
    value={block.title ?? ''}
    disabled={isReadOnly}
    onSave={(title) => blockActions.patchBlock(block.id, () => ({ title }))}
  />
)

const BlockTextField = ({ block, blockActions, isReadOnly }: BlockFieldsProps) => (
  <div>
    <HintText>
      {blockActions.isDocument
        ? 'Document copy — edit it here or directly on the page:'
        : 'Boilerplate saved on the template — edit it here:'}
    </HintText>
    <InlineSaveField
      onTyping={blockActions.onTyping}
      name={`${block.id} body`}
      label={`Text of ${getBlockName(block)}`}
      placeholder="Type the text for this section…"
      multiline
      value={block.body ?? ''}
      disabled={isReadOnly}
      onSave={(body) => blockActions.patchBlock(block.id, () => ({ body }))}
    />
  </div>
)

function RecipientSourceButtons(props: BlockFieldsProps) {
  const { block, blockActions, openChooser, areButtonsDisabled } = props
  return (
    <div>
      <HintText>
        {blockActions.isDocument
          ? 'Edit this document’s recipient — from:'
          : 'Fill this per job — from:'}
      </HintText>
      <div className="qv-doc-buttons">
        {RECIPIENT_SOURCES.map(({ value, label }) => (
          <Button
            key={value}
            size="small"
            disabled={areButtonsDisabled}
            onClick={() => openChooser({ what: 'recipient', blockId: block.id, source: value })}
          >
            {label}
          </Button>
        ))}
      </div>
    </div>
  )
}

const SwapClauseButton = ({ block, openChooser, areButtonsDisabled }: BlockFieldsProps) => (
  <div>
    <Button
      tone="quiet"
      size="small"
      disabled={areButtonsDisabled}
      onClick={() => openChooser({ what: 'clause', replacedBlockId: block.id })}
    >
      Swap from clause library
    </Button>
  </div>
)

function LineItemsContent(props: BlockFieldsProps) {
  const { block, blockActions, openChooser, areButtonsDisabled } = props
  const items = getLineItems(block)
  return (
    <>
      <LineItemList {...props} items={items} tierIndex={null} />
      {items.length === 0 && (
        <HintText>No line items yet — add what this document quotes.</HintText>
      )}
      <div className="qv-doc-buttons">
        <Button
          size="small"
          disabled={areButtonsDisabled}
          onClick={() => openChooser({ what: 'line item', blockId: block.id, tierIndex: null })}
        >
          + Add item
        </Button>
        {blockActions.openPricebook && (
          <Button tone="quiet" size="small" onClick={blockActions.openPricebook}>
            manage pricebook
          </Button>
        )}
      </div>
    </>
  )
}

function PriceTiersContent(props: BlockFieldsProps) {
  const { block, openChooser, areButtonsDisabled } = props
  return (
    <>
      {getPriceTiers(block).map(({ name, items }, tierIndex) => (
        <div key={tierIndex} className="qv-doc-tier" role="group" aria-label={name}>
          <header>
            <strong>{name}</strong>
            <span>{formatMoney(getItemsTotal(items))}</span>
          </header>
          <LineItemList {...props} items={items} tierIndex={tierIndex} />
          <div>
            <Button
              size="small"
              tone="quiet"
              disabled={areButtonsDisabled}
              onClick={() => openChooser({ what: 'line item', blockId: block.id, tierIndex })}
            >
              + Add to {name}
            </Button>
          </div>
        </div>
      ))}
      <HintText>
        Each option is a package of items for the same job — the customer picks one.
      </HintText>
    </>
  )
}

interface LineItemListProps extends BlockFieldsProps {
  items: readonly LineItem[]
  /** Null if the block has a single list of items, without price tiers. */
  tierIndex: TierIndex
}

function LineItemList(props: LineItemListProps) {
  const { block, blockActions, areButtonsDisabled, isReadOnly, items, tierIndex } = props
  if (items.length === 0) return null
  // Both functions pass on the displayed `items`, so that the item can be found in the latest block.
  // If saving the quantity fails, its field displays the error.
  const saveQuantity = (index: number, qty: number) =>
    blockActions.patchBlock(block.id, (latestBlock) => ({
      config: changeQuantityInConfig(latestBlock, { items, index, tierIndex }, qty),
    }))
  // If removing the item fails, the editor displays the error, because the item has no place for it.
  const removeItem = (index: number) =>
    blockActions.patchBlockAndShowError(block.id, (latestBlock) => ({
      config: removeItemFromConfig(latestBlock, { items, index, tierIndex }),
    }))
  return (
    <ul className="qv-doc-lines">
      {items.map((item, index) => (
        // Include the index in the key, because the same product can be in the list twice.
        <li key={`${index} ${item.name}`}>
          <span>{[item.name, item.unit].filter(Boolean).join(' · ')}</span>
          <QuantityInput
            onTyping={blockActions.onTyping}
            name={`${block.id} ${tierIndex} ${index}`}
            label={`Quantity of ${item.name}`}
            value={toNumberOrDefaultIfBlank(item.qty, 1)}
            disabled={isReadOnly}
            onSave={(qty) => saveQuantity(index, qty)}
          />
          <span>{formatMoney(getLineItemTotal(item))}</span>
          <IconButton
            icon="close"
            label={`Remove ${item.name}`}
            disabled={areButtonsDisabled}
            onClick={() => removeItem(index)}
          />
        </li>
      ))}
    </ul>
  )
}
