import { memo, type ReactNode } from 'react'
import { useActionRunner } from '../../../../kit/data/index.ts'
import {
  Badge,
  Button,
  Card,
  CheckboxField,
  HintText,
  IconButton,
  ActionError,
  Section,
  useIsPhone,
} from '../../../../kit/ui/index.ts'
import { formatMoney } from '../../../../lib/money.ts'
import { ContainerStyleEditor } from '../appearance/ContainerStyleEditor.tsx'
import type { BlockConfig, DocumentBlock, LineItem } from '../records.ts'
import { getDocumentBlockLabels } from '../vocabulary.ts'
import { getBlockName } from './blocks.ts'
import { InlineSaveField, QuantityInput } from './fields.tsx'
import {
  getLineItemTotal,
  getConfigWithChangedLineItems,
  getLineUpdater,
  getLineItems,
  toNumberOrDefaultIfBlank,
  getPriceTiers,
  getItemsTotal,
  type TierIndex,
} from './pricing.ts'
import { RECIPIENT_SOURCES, type ChooserTarget, type SectionActions } from './SectionActions.ts'

export interface SectionCardProps {
  block: DocumentBlock
  sectionActions: SectionActions
  openChooser: (what: ChooserTarget) => void
  isFirst: boolean
  isLast: boolean
  active: boolean
  /**
   * Whether all buttons are disabled, because something is being saved or the document is
   * read-only.
   */
  busy: boolean
  locked: boolean
  swatches: readonly string[]
}

/** Card with the fields and buttons for editing one section of a document or template. */
export const SectionCard = memo(function SectionCard(props: SectionCardProps) {
  const { block, sectionActions, active } = props
  const isPhone = useIsPhone()
  const { badge, hint } = getDocumentBlockLabels(block.block_type)
  const name = getBlockName(block)
  const sectionCard = (
    <Card
      className="qv-document-section-editor"
      title={isPhone ? 'Show on the page' : name}
      endContent={<Badge pill>{badge}</Badge>}
      note={hint}
      selected={active}
      data-hidden={block.is_visible ? undefined : ''}
      onOpen={() => sectionActions.show(block.id)}
    >
      <SectionCardFields {...props} />
    </Card>
  )
  if (!isPhone) return sectionCard
  return (
    <li className="qv-document-section-fold">
      <Section
        title={block.is_visible ? name : `${name} · hidden`}
        isTitleForAssistant={false}
        mountOnOpen
      >
        <ul className="qv-cards">{sectionCard}</ul>
      </Section>
    </li>
  )
})

function SectionCardFields(props: SectionCardProps) {
  const { block, sectionActions, isFirst, isLast, busy } = props
  const { id } = block
  const name = getBlockName(block)
  return (
    <>
      <DocumentSectionContent {...props} />
      <Section
        title="Appearance"
        className="qv-section-quiet"
        isTitleForAssistant={false}
        mountOnOpen
      >
        <SectionAppearanceEditor {...props} />
      </Section>
      <div className="qv-doc-card-actions">
        <IconButton
          icon={<span aria-hidden="true">↑</span>}
          label={`Move ${name} up`}
          title="Move up"
          disabled={busy || isFirst}
          onClick={() => sectionActions.move(id, -1)}
        />
        <IconButton
          icon={<span aria-hidden="true">↓</span>}
          label={`Move ${name} down`}
          title="Move down"
          disabled={busy || isLast}
          onClick={() => sectionActions.move(id, 1)}
        />
        <Button
          tone="quiet"
          size="small"
          disabled={busy}
          onClick={() =>
            sectionActions.change(id, ({ is_visible }) => ({ is_visible: is_visible ? 0 : 1 }))
          }
        >
          {block.is_visible ? 'Hide' : 'Show'}
        </Button>
        <Button tone="quiet" size="small" disabled={busy} onClick={() => sectionActions.remove(id)}>
          Remove
        </Button>
      </div>
    </>
  )
}

/**
 * Settings for the appearance of a document's section. One click can start two saves: it changes a
 * setting, and also blurs a text field that then saves its text. `run` would ignore the second
 * save, so this uses `runAlways`.
 */
function SectionAppearanceEditor({
  block: { id, config },
  sectionActions,
  locked,
  swatches,
}: SectionCardProps) {
  const action = useActionRunner()
  const saveBlockConfig = (changes: BlockConfig) =>
    void action.runAlways('change', () =>
      sectionActions.saveField(id, (latest) => ({ config: { ...latest.config, ...changes } })),
    )
  return (
    <>
      <ContainerStyleEditor
        value={config?.surface ?? {}}
        swatches={swatches}
        disabled={locked}
        resetLabel="Use template style"
        onChange={(surface) => saveBlockConfig({ surface })}
      />
      <CheckboxField
        label="Start on a new page"
        value={config?.page_break_before === true}
        disabled={locked}
        onChange={(page_break_before) => saveBlockConfig({ page_break_before })}
      />
      <ActionError>{action.error}</ActionError>
    </>
  )
}

/** The fields for the content of a document's section. They depend on the section's type. */
function DocumentSectionContent({
  block,
  sectionActions,
  openChooser,
  busy,
  locked,
}: SectionCardProps): ReactNode {
  const { id, block_type: type } = block
  const { kind } = getDocumentBlockLabels(type)
  const name = getBlockName(block)
  if (type === 'cover')
    return (
      <InlineSaveField
        sectionActions={sectionActions}
        name={`${id} title`}
        label="Document title"
        placeholder="Document title"
        value={block.title ?? ''}
        disabled={locked}
        onSave={(title) => sectionActions.saveField(id, () => ({ title }))}
      />
    )
  if (kind === 'text')
    return (
      <div>
        <HintText>
          {sectionActions.isDocument
            ? 'Document copy — edit it here or directly on the page:'
            : 'Boilerplate saved on the template — edit it here:'}
        </HintText>
        <InlineSaveField
          sectionActions={sectionActions}
          name={`${id} body`}
          label={`Text of ${name}`}
          placeholder="Type the text for this section…"
          multiline
          value={block.body ?? ''}
          disabled={locked}
          onSave={(body) => sectionActions.saveField(id, () => ({ body }))}
        />
      </div>
    )
  if (type === 'party_block')
    return (
      <div>
        <HintText>
          {sectionActions.isDocument
            ? 'Edit this document’s recipient — from:'
            : 'Fill this per job — from:'}
        </HintText>
        <div className="qv-doc-buttons">
          {RECIPIENT_SOURCES.map(({ value, label }) => (
            <Button
              key={value}
              size="small"
              disabled={busy}
              onClick={() => openChooser({ what: 'recipient', id, source: value })}
            >
              {label}
            </Button>
          ))}
        </div>
      </div>
    )
  if (type === 'line_items') {
    const items = getLineItems(block)
    return (
      <>
        <LineItems
          block={block}
          sectionActions={sectionActions}
          busy={busy}
          locked={locked}
          items={items}
          tierIndex={null}
        />
        {items.length === 0 && (
          <HintText>No line items yet — add what this document quotes.</HintText>
        )}
        <div className="qv-doc-buttons">
          <Button
            size="small"
            disabled={busy}
            onClick={() => openChooser({ what: 'item', id, tierIndex: null })}
          >
            + Add item
          </Button>
          {sectionActions.openPricebook && (
            <Button tone="quiet" size="small" onClick={sectionActions.openPricebook}>
              manage pricebook
            </Button>
          )}
        </div>
      </>
    )
  }
  if (type === 'tiered_options')
    return (
      <>
        {getPriceTiers(block).map(({ name: tier, items }, tierIndex) => (
          <div key={tierIndex} className="qv-doc-tier" role="group" aria-label={tier}>
            <header>
              <strong>{tier}</strong>
              <span>{formatMoney(getItemsTotal(items))}</span>
            </header>
            <LineItems
              block={block}
              sectionActions={sectionActions}
              busy={busy}
              locked={locked}
              items={items}
              tierIndex={tierIndex}
            />
            <div>
              <Button
                size="small"
                tone="quiet"
                disabled={busy}
                onClick={() => openChooser({ what: 'item', id, tierIndex })}
              >
                + Add to {tier}
              </Button>
            </div>
          </div>
        ))}
        <HintText>
          Each option is a package of items for the same job — the customer picks one.
        </HintText>
      </>
    )
  if (kind === 'clause')
    return (
      <div>
        <Button
          tone="quiet"
          size="small"
          disabled={busy}
          onClick={() => openChooser({ what: 'clause', replacedId: id })}
        >
          Swap from clause library
        </Button>
      </div>
    )
  return null
}

interface LinesProps extends Pick<
  SectionCardProps,
  'block' | 'sectionActions' | 'busy' | 'locked'
> {
  items: readonly LineItem[]
  tierIndex: TierIndex
}

function LineItems({ block: { id }, sectionActions, busy, locked, items, tierIndex }: LinesProps) {
  if (items.length === 0) return null
  return (
    <ul className="qv-doc-lines">
      {items.map((item, lineIndex) => (
        // Include the index in the key, because the same product can be in the list twice.
        <li key={`${lineIndex} ${item.name}`}>
          <span>{[item.name, item.unit].filter(Boolean).join(' · ')}</span>
          <QuantityInput
            sectionActions={sectionActions}
            name={`${id} ${tierIndex} ${lineIndex}`}
            label={`Quantity of ${item.name}`}
            value={toNumberOrDefaultIfBlank(item.qty, 1)}
            disabled={locked}
            onCommit={(qty) =>
              sectionActions.saveField(id, (latest) => ({
                config: getConfigWithChangedLineItems(
                  latest,
                  tierIndex,
                  getLineUpdater(items, lineIndex, (line) => [{ ...line, qty }]),
                ),
              }))
            }
          />
          <span>{formatMoney(getLineItemTotal(item))}</span>
          <IconButton
            icon="close"
            label={`Remove ${item.name}`}
            disabled={busy}
            onClick={() =>
              sectionActions.change(id, (latest) => ({
                config: getConfigWithChangedLineItems(
                  latest,
                  tierIndex,
                  getLineUpdater(items, lineIndex, () => []),
                ),
              }))
            }
          />
        </li>
      ))}
    </ul>
  )
}
